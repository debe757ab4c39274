import type Quill from 'quill/core';
import { Delta, type Op } from 'quill/core';

/** Returns the ranges of read-only lines. */
function lockedPlaces(document: Delta): Array<[start: number, end: number]> {
  const places: Array<[number, number]> = [];
  // This runs at every keystroke, so texts without read-only lines must be handled quickly.
  if (!document.ops.some(({ attributes }) => attributes?.['ai-locked'])) return places;
  let start = 0;
  document.eachLine((line, attributes) => {
    const end = start + line.length() + 1;
    if (attributes['ai-locked']) places.push([start, end]);
    start = end;
  });
  return places;
}

/**
 * True when `ops` begins with inserted text that ends with a line break. Such text can be inserted before a read-only
 * line without changing that line.
 */
function areWholeLines(ops: readonly Op[]): boolean {
  const end = ops.findIndex(({ insert }) => insert === undefined);
  const last = (end < 0 ? ops : ops.slice(0, end)).at(-1)?.insert;
  return typeof last === 'string' && last.endsWith('\n');
}

/** Returns an edit without its changes to read-only lines. Null when the edit can stay as it is. */
export function withoutLocked(change: Delta, before: Delta): Delta | null {
  const locked = lockedPlaces(before);
  if (locked.length === 0) return null;
  const allowed = new Delta();
  let isCut = false;
  let place = 0;
  for (const [at, { insert, retain, delete: gone, attributes }] of change.ops.entries()) {
    if (insert !== undefined) {
      const within = locked.find(([start, end]) => start <= place && place < end);
      if (within && !(place === within[0] && areWholeLines(change.ops.slice(at)))) isCut = true;
      else allowed.insert(insert, attributes);
      continue;
    }
    // The line break before a read-only line is protected too. Deleting this line break would join the line with the
    // one above.
    const kept = gone === undefined ? locked : locked.map(([start, end]) => [start - 1, end] as const);
    const last = place + Number(retain ?? gone ?? 0);
    while (place < last) {
      const within = kept.find(([start, end]) => start <= place && place < end);
      const next = within?.[1] ?? kept.find(([start]) => start > place)?.[0] ?? last;
      const length = Math.min(next, last) - place;
      const isTouched = within !== undefined && (gone !== undefined || attributes !== undefined);
      if (isTouched || gone === undefined) allowed.retain(length, isTouched ? undefined : attributes);
      else allowed.delete(length);
      isCut ||= isTouched;
      place += length;
    }
  }
  return isCut ? allowed.chop() : null;
}

/** Adds an empty line if the last line is read-only, so that the user can write below it. */
export function ensureEditableLastLine(editor: Quill): void {
  const last = editor.getLines().at(-1)?.domNode as HTMLElement | undefined;
  if (last?.getAttribute('contenteditable') === 'false')
    editor.updateContents(new Delta().retain(editor.getLength()).insert('\n'), 'silent');
}
