import Quill, { type Delta } from 'quill/core';
import { afterPaint } from '../../foundation/afterPaint';
import { endOfPortion } from './noteHtml';

/** Number of lines that can be inserted in about 0.1 seconds. Each cell of a table counts as a line. */
const LINES_AT_ONCE = 200;

/**
 * If a portion ends within a table row, returns the end of that row. Quill would add cells to a row that is inserted in
 * two parts.
 */
function endOfRow(text: Delta, end: number): number {
  const row = text.slice(end - 1, end).ops[0]?.attributes?.table;
  if (!row) return end;
  let [position, last] = [end, end];
  for (const { insert, attributes } of text.slice(end).ops) {
    position += typeof insert === 'string' ? insert.length : 1;
    if (typeof insert !== 'string' || !insert.includes('\n')) continue;
    if (attributes?.table !== row) break;
    last = position;
  }
  return last;
}

/** Returns the length of the text that can be pasted at once without blocking the page. */
export const firstPortion = (text: Delta): number => endOfRow(text, endOfPortion(text, 0, LINES_AT_ONCE));

/** Keyed by editor: a function that inserts the rest of a long paste at once. */
const pasting = new WeakMap<Quill, () => void>();

/**
 * Long texts are pasted in portions. This function inserts the remaining ones at once, for example before the editor
 * closes. Returns false if there are none.
 */
export function finishPaste(quill: Quill): boolean {
  const finish = pasting.get(quill);
  finish?.();
  return finish !== undefined;
}

/** Inserts text as an edit by the user. Quill's own method takes 20 seconds for a table of 1,000 rows. */
function insert(quill: Quill, index: number, text: Delta): void {
  const range = quill.getSelection();
  const before = quill.getContents();
  const change = quill.editor.insertContents(index, text);
  if (range) quill.setSelection(change.transformPosition(range.index), range.length, 'silent');
  const { EDITOR_CHANGE, TEXT_CHANGE } = Quill.events;
  quill.emitter.emit(EDITOR_CHANGE, TEXT_CHANGE, change, before, 'user');
  quill.emitter.emit(TEXT_CHANGE, change, before, 'user');
}

/** Inserts the rest of a long text in portions. The user can type meanwhile. */
export function insertRest(quill: Quill, index: number, text: Delta): void {
  let [place, filled, stop, isOwn] = [index, 0, () => {}, false];
  const end = () => {
    stop();
    quill.off(Quill.events.EDITOR_CHANGE, follow);
    pasting.delete(quill);
    quill.history.cutoff();
  };
  function follow(...[type, change]: unknown[]): void {
    if (isOwn || type !== Quill.events.TEXT_CHANGE) return;
    // The user has undone the paste, so the rest isn't inserted.
    if (quill.history.ignoreChange) end();
    else place = (change as Delta).transformPosition(place, true);
  }
  const fillOn = (size: number) => {
    // Waits while a word is being composed, for example in Japanese, because inserting text would delete that word.
    if (quill.composition.isComposing && size === LINES_AT_ONCE) {
      stop = afterPaint(() => fillOn(size));
      return;
    }
    const after = endOfRow(text, endOfPortion(text, filled, size));
    const portion = text.slice(filled, after);
    // Lets a single undo remove all portions of the pasted text.
    quill.history.lastRecorded = Date.now();
    const behind = quill.getLength() - place;
    isOwn = true;
    insert(quill, place, portion);
    // Lets Quill add the missing cells when a table row has fewer than the others.
    quill.update('user');
    isOwn = false;
    place = quill.getLength() - behind;
    filled = after;
    if (filled < text.length()) stop = afterPaint(() => fillOn(LINES_AT_ONCE));
    else {
      end();
      // The cursor is behind the pasted text, unless the user has moved it meanwhile.
      if (quill.getSelection()?.index === place) quill.scrollSelectionIntoView();
    }
  };
  pasting.set(quill, () => {
    stop();
    fillOn(Number.POSITIVE_INFINITY);
  });
  quill.on(Quill.events.EDITOR_CHANGE, follow);
  stop = afterPaint(() => fillOn(LINES_AT_ONCE));
}
