import type Quill from 'quill/core';
import { Delta, type Op } from 'quill/core';

/** The places of lines that can't be changed here. */
function lockedPlaces(document: Delta): Array<[start: number, end: number]> {
  const places: Array<[number, number]> = [];
  // Long texts are read at every key.
  if (!document.ops.some(({ attributes }) => attributes?.['ai-locked'])) return places;
  let start = 0;
  document.eachLine((line, attributes) => {
    const end = start + line.length() + 1;
    if (attributes['ai-locked']) places.push([start, end]);
    start = end;
  });
  return places;
}

/** Whether what is put in at once, from one piece on, are whole lines. */
function areWholeLines(ops: readonly Op[]): boolean {
  const end = ops.findIndex(({ insert }) => insert === undefined);
  const last = (end < 0 ? ops : ops.slice(0, end)).at(-1)?.insert;
  return typeof last === 'string' && last.endsWith('\n');
}

/** What is left of an edit that would also change locked lines; null when it changes none. */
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
    // Without the end of the line before it, that line would be joined to it.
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

/** Below a locked line at the end nobody could write. */
export function leaveRoomBelow(editor: Quill): void {
  const last = editor.getLines().at(-1)?.domNode as HTMLElement | undefined;
  if (last?.getAttribute('contenteditable') === 'false')
    editor.updateContents(new Delta().retain(editor.getLength()).insert('\n'), 'silent');
}
