import Quill, { type Delta } from 'quill/core';
import { afterPaint } from '../../foundation/afterPaint';
import { endOfPortion } from './noteHtml';

/** Of a table each cell counts. So many take a tenth of a second. */
const LINES_AT_ONCE = 200;

/** The editor fills up a row of a table that lacks cells: none may be cut. */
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

/** What of a pasted text can be put in at once. */
export const firstPortion = (text: Delta): number => endOfRow(text, endOfPortion(text, 0, LINES_AT_ONCE));

/** What ends the paste that is going on in an editor at once. */
const pasting = new WeakMap<Quill, () => void>();

/** For an editor that is about to be read for the last time. Tells whether something was still coming. */
export function finishPaste(quill: Quill): boolean {
  const finish = pasting.get(quill);
  finish?.();
  return finish !== undefined;
}

/** Puts a text in as the person's own. The editor's usual way takes twenty seconds for a table of 1,000 rows. */
function insert(quill: Quill, index: number, text: Delta): void {
  const range = quill.getSelection();
  const before = quill.getContents();
  const change = quill.editor.insertContents(index, text);
  if (range) quill.setSelection(change.transformPosition(range.index), range.length, 'silent');
  const { EDITOR_CHANGE, TEXT_CHANGE } = Quill.events;
  quill.emitter.emit(EDITOR_CHANGE, TEXT_CHANGE, change, before, 'user');
  quill.emitter.emit(TEXT_CHANGE, change, before, 'user');
}

/** Puts in what is left of a long text by portions, wherever its place has moved by then: the person may write on meanwhile. */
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
    // The person has taken the paste back.
    if (quill.history.ignoreChange) end();
    else place = (change as Delta).transformPosition(place, true);
  }
  const fillOn = (size: number) => {
    // A word that is being composed, as in Japanese, would be lost.
    if (quill.composition.isComposing && size === LINES_AT_ONCE) {
      stop = afterPaint(() => fillOn(size));
      return;
    }
    const after = endOfRow(text, endOfPortion(text, filled, size));
    const portion = text.slice(filled, after);
    // All of it is undone in one step.
    quill.history.lastRecorded = Date.now();
    const behind = quill.getLength() - place;
    isOwn = true;
    insert(quill, place, portion);
    // Short rows of a table get more cells.
    quill.update('user');
    isOwn = false;
    place = quill.getLength() - behind;
    filled = after;
    if (filled < text.length()) stop = afterPaint(() => fillOn(LINES_AT_ONCE));
    else end();
  };
  pasting.set(quill, () => {
    stop();
    fillOn(Number.POSITIVE_INFINITY);
  });
  quill.on(Quill.events.EDITOR_CHANGE, follow);
  stop = afterPaint(() => fillOn(LINES_AT_ONCE));
}
