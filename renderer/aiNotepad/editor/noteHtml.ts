import type Quill from 'quill/core';
import { Delta, type Range } from 'quill/core';
import { afterPaint } from '../../foundation/afterPaint';
import { withMarks, withParts } from './KeptPart';
import { withoutDirections } from './ownDirection';

const BLANK = '<p></p>';

const BLOCK = '(?:p|h[1-6]|li|td|blockquote)';
const LOST_SPACES = new RegExp(`(?<=<${BLOCK}[^>]*>) | (?=</${BLOCK}>|<[uo]l>)| (?= )`, 'g');

/** The editor writes every space as one that may not break. Only those that would be lost need it. */
const breakable = (html: string): string => html.replaceAll('&nbsp;', ' ').replace(LOST_SPACES, '&nbsp;');

/**
 * The editor begins a new list where a ticked item follows one that isn't. An empty item needs its break only above others:
 * without one it would stand for a depth that was left out.
 */
const joinLists = (html: string): string => html.replaceAll('</ul><ul>', '').replaceAll('<br></li>', '</li>');

/** A part of the text, or all of it, as other programs read it. */
export function noteHtmlOf(editor: Quill, { index, length }: Range = { index: 0, length: editor.getLength() }): string {
  return withParts(joinLists(breakable(withoutDirections(editor.getSemanticHTML(index, length)))));
}

/** What stands in the editor, as it is kept and as other programs read it. */
export function readNoteHtml(editor: Quill): string {
  if (editor.getLength() <= 1) return '';
  const html = noteHtmlOf(editor);
  return html === BLANK ? '' : html;
}

/** A kept text as the editor has it. Below a table that ends it there is a line to write on. */
function convertNoteHtml({ clipboard }: Quill, html: string): Delta {
  const text = clipboard.convert({ html: withMarks(html), text: '' });
  return text.ops.at(-1)?.attributes?.table ? text.insert('\n') : text;
}

/** Puts a text in place of what stands there. Nobody is told, and it can't be undone. */
export function loadNoteHtml(editor: Quill, html: string): void {
  editor.setContents(convertNoteHtml(editor, html), 'silent');
  editor.history.clear();
}

/** Where more than this has changed, a comparison takes longer than putting in the whole text. */
const MOST_CHANGED_LETTERS = 20_000;

function changedLetters(one: string, other: string): number {
  const shorter = Math.min(one.length, other.length);
  let [start, end] = [0, 0];
  while (start < shorter && one[start] === other[start]) start += 1;
  while (end < shorter - start && one.at(-1 - end) === other.at(-1 - end)) end += 1;
  return Math.max(one.length, other.length) - start - end;
}

const lettersOf = (text: Delta): string =>
  text.ops.map(({ insert }) => (typeof insert === 'string' ? insert : ' ')).join('');

/**
 * Makes of the text what others have made of it, while somebody writes in it: they stay at their place between the words,
 * and can still undo what they have done themselves, and nothing else.
 */
export function changeNoteHtml(editor: Quill, html: string): void {
  const before = editor.getContents();
  const after = convertNoteHtml(editor, html);
  if (!lettersOf(after).endsWith('\n')) after.insert('\n');
  if (changedLetters(lettersOf(before), lettersOf(after)) > MOST_CHANGED_LETTERS) {
    const { index } = editor.getSelection() ?? {};
    loadNoteHtml(editor, html);
    if (index !== undefined) editor.setSelection(Math.min(index, editor.getLength() - 1), 0, 'silent');
    return;
  }
  editor.updateContents(before.diff(after), 'api');
}

export const lettersIn = (editor: Quill): string => lettersOf(editor.getContents());

/** Where a place is by now that was at `index` when the note had the letters `before`. */
export function placeNow(editor: Quill, before: string, index: number): number {
  const now = lettersIn(editor);
  if (changedLetters(before, now) > MOST_CHANGED_LETTERS) return index;
  return new Delta().insert(before).diff(new Delta().insert(now)).transformPosition(index, true);
}

/** Lines as they are drawn, roughly. The first portion is somewhat more than a large window shows. */
const FIRST_LINES = 80;
const LINES_AT_ONCE = 800;
const LETTERS_PER_LINE = 80;

/** Where the portion that begins at `from` ends. */
export function endOfPortion(text: Delta, from: number, size: number): number {
  let [position, drawn] = [0, 0];
  for (const { insert } of text.ops) {
    const words = typeof insert === 'string' ? insert : ' ';
    for (let end = words.indexOf('\n'); end >= 0; end = words.indexOf('\n', end + 1)) {
      const after = position + end + 1;
      if (after <= from) continue;
      drawn += 1;
      if (drawn + (after - from) / LETTERS_PER_LINE >= size) return after;
    }
    position += words.length;
  }
  return position;
}

/**
 * Puts a text into a new editor: its beginning at once, the rest in portions after the next frames. Nobody may write in it
 * before `onFilled`. Gives what ends it early.
 * An editor outside the page takes the beginning without a layout at every step.
 */
export function fillNote(quill: Quill, html: string, onFilled: () => void, first = FIRST_LINES): () => void {
  const text = convertNoteHtml(quill, html);
  let [filled, stop] = [0, () => {}];
  // Past the methods that ask for the selection.
  const { editor } = quill;
  const fillOn = (size: number) => {
    const end = endOfPortion(text, filled, size);
    editor.insertContents(quill.getLength() - 1, text.slice(filled, end));
    filled = end;
    if (filled < text.length()) {
      stop = afterPaint(() => fillOn(LINES_AT_ONCE));
      return;
    }
    // The empty line that a new editor has.
    if (filled > 0) editor.deleteText(quill.getLength() - 1, 1);
    quill.history.clear();
    onFilled();
  };
  fillOn(first);
  return () => stop();
}
