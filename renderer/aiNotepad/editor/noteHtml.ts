import type Quill from 'quill/core';
import { Delta, type Range } from 'quill/core';
import { afterPaint } from '../../foundation/afterPaint';
import { scrollerOf } from '../outline/preservePosition';
import { diffPieces, pairLines, piecesOf } from '../saving/diffByLine';
import { withoutDirections } from './ownDirection';
import { hideUnsupportedParts, restoreUnsupportedParts } from './UnsupportedPart';

const BLANK = '<p></p>';

const BLOCK = '(?:p|h[1-6]|li|td|blockquote)';
const CODE_OR_LOST_SPACE = new RegExp(`<pre>[^]*?</pre>|(?<=<${BLOCK}[^>]*>) | (?=</${BLOCK}>|<[uo]l>)| (?= )`, 'g');

/**
 * Quill writes all spaces as non-breaking ones. This replaces them by ordinary spaces, except where HTML would drop an
 * ordinary space. Code has only ordinary spaces, because it wouldn't run with others.
 */
const breakable = (html: string): string =>
  html.replaceAll('&nbsp;', ' ').replace(CODE_OR_LOST_SPACE, (part) => (part === ' ' ? '&nbsp;' : part));

/**
 * Joins lists that Quill has split between ticked and open items. Empty items lose their line break, except those with
 * sub-items, which would otherwise disappear when the HTML is loaded.
 */
const joinLists = (html: string): string => html.replaceAll('</ul><ul>', '').replaceAll('<br></li>', '</li>');

const WITHOUT_TEXT = /<(a|code|em|s|strong|u)\b[^>]*><\/\1>|<span (?:class="ql-cursor"|style="[^"]*")>\uFEFF?<\/span>/g;

/**
 * Removes formatting without text, which Quill adds when the user switches to bold, for example, before typing. In a
 * list item, it would join the text with the sub-items when the HTML is loaded.
 */
function withoutEmptyMarks(html: string): string {
  const rest = html.replace(WITHOUT_TEXT, '');
  return rest === html ? html : withoutEmptyMarks(rest);
}

export function noteHtmlOf(editor: Quill, { index, length }: Range = { index: 0, length: editor.getLength() }): string {
  const html = withoutEmptyMarks(withoutDirections(editor.getSemanticHTML(index, length)));
  return restoreUnsupportedParts(joinLists(breakable(html)));
}

/** Returns the HTML of the whole text, or an empty string when there is no text. */
export function readNoteHtml(editor: Quill): string {
  if (editor.getLength() <= 1) return '';
  const html = noteHtmlOf(editor);
  return html === BLANK ? '' : html;
}

/**
 * Converts stored HTML for the editor. Adds an empty line below a table at the end, so that the user can type there.
 */
function convertNoteHtml({ clipboard }: Quill, html: string): Delta {
  // Quill drops an empty line at the end, so this adds one. Otherwise, the line that the user has just begun would be
  // deleted as soon as a colleague changes the note, and the next words would be added to the line above.
  const text = clipboard.convert({ html: `${hideUnsupportedParts(html)}<p></p>`, text: '' });
  return text.ops.at(-1)?.attributes?.table ? text.insert('\n') : text;
}

/** Replaces the whole text without a change event, and clears the undo history. */
export function loadNoteHtml(editor: Quill, html: string): void {
  editor.setContents(convertNoteHtml(editor, html), 'silent');
  editor.history.clear();
}

/** If more letters than this have changed, loading the whole text is faster than comparing. */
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

const LINE_FORMATS = ['blockquote', 'code-block', 'header', 'indent', 'list', 'table'];

/**
 * Returns the content of each line as JSON. Leaves out the line's formats on its letters, such as `list`: converted HTML
 * has them there too, but the editor only has them on the line break. Otherwise, unchanged list items would look changed.
 */
function linesOf(text: Delta): string[] {
  const lines: string[] = [];
  text.eachLine((line, lineBreak) => {
    // If a list item has sub-items, the line break in converted HTML also has the formats of the word before it, such as
    // `bold`. Without this filter, the word would lose them.
    const formats = Object.fromEntries(Object.entries(lineBreak).filter(([name]) => LINE_FORMATS.includes(name)));
    const content = new Delta();
    for (const { insert = '', attributes = {} } of line.ops) {
      const ownFormats = Object.entries(attributes).filter(([name]) => !(name in formats));
      content.insert(insert, Object.fromEntries(ownFormats.toSorted()));
    }
    lines.push(JSON.stringify(content.insert('\n', Object.fromEntries(Object.entries(formats).toSorted())).ops));
  });
  return lines;
}

const textOf = (lines: readonly string[] = []): Delta => new Delta(lines.flatMap((line) => JSON.parse(line)));

/** Returns the line break of a line, with its formats. */
function lineBreakOf(line: string | undefined): Delta {
  const text = textOf(line ? [line] : []);
  return text.slice(text.length() - 1);
}

/**
 * Returns a function that finds out whether undo would join the line that starts at `lineStart` to the line above. This is
 * so if the user has begun the line by pressing Enter at the end of the line above. If the user has typed "new" and Enter at
 * the start of a line instead, undo only deletes this new line. False for the second half of a split line, because undo would
 * join a colleague's new line to one of the halves in any case.
 */
function findJoinsByUndo({ history }: Quill, letters: string): (lineStart: number) => boolean {
  const typed: [number, number][] = [];
  let undone = new Delta();
  // Every step counts. If the user has typed several lines in an empty one, for example, undoing all steps would delete them
  // completely, but undoing only the last step joins two lines.
  for (const { delta } of history.stack.undo.toReversed()) {
    undone = undone.compose(delta);
    let start = 0;
    for (const { retain, delete: deleted } of undone.ops) {
      const end = start + Number(retain ?? deleted ?? 0);
      const isAtLineEnd = start > 0 && letters[start - 1] !== '\n' && letters[end] === '\n';
      if (deleted && isAtLineEnd) typed.push([start, end]);
      start = end;
    }
  }
  return (lineStart) => typed.some(([start, end]) => start < lineStart && lineStart <= end);
}

/**
 * Returns the change from some lines to others. Compares the letters of each line only with its new version. Otherwise, if a
 * colleague changes the line with the cursor and adds another one above it, the cursor could jump.
 */
function changeOfLines(old: readonly string[], now: readonly string[]): Delta {
  // Adds an opening tag, because `pairLines` ignores lines without one.
  const piecesOfLine = (line: string) => ['<p>', ...piecesOf(lettersOf(textOf([line])).trim())];
  let change = new Delta();
  let [at, next] = [0, 0];
  const compareUpTo = (line: number, newLine: number) => {
    const replaced = textOf(old.slice(at, line));
    const edit = replaced.diff(textOf(now.slice(next, newLine)));
    // `edit` ends with its last change. The rest of the replaced lines stays as it is.
    const passed = edit.reduce((sum, { retain, delete: deleted }) => sum + Number(retain ?? deleted ?? 0), 0);
    change = change.concat(edit).retain(replaced.length() - passed);
    [at, next] = [line, newLine];
  };
  for (const [line, newLine] of pairLines(old.map(piecesOfLine), now.map(piecesOfLine))) {
    compareUpTo(line, newLine);
    compareUpTo(line + 1, newLine + 1);
  }
  compareUpTo(old.length, now.length);
  return change;
}

/**
 * Like `before.diff(after)`, but compares whole lines first. Otherwise, the user's cursor could jump to another line when
 * a colleague adds or deletes one in a list of similar lines.
 */
function changeByLine(before: Delta, after: Delta, isJoinedByUndo: (lineStart: number) => boolean): Delta {
  const old = linesOf(before);
  const { written, isLeft } = diffPieces(old, linesOf(after));
  let change = new Delta();
  let position = 0;
  for (let at = 0; at <= old.length; at += 1) {
    const start = at;
    while (isLeft[at] === false) at += 1;
    // The lines from `start` up to `at` have changed. The line at `at` is unchanged.
    const replaced = textOf(old.slice(start, at));
    const added = textOf(written[start]);
    const unchanged = textOf(old.slice(at, at + 1)).length();
    const lineStart = position;
    position += replaced.length() + unchanged;
    const lineBreak = lineBreakOf(written[start]?.at(-1));
    // If the user has typed the line break above, undo would delete it, and join a colleague's new line behind it to the
    // line above. So new lines are inserted before this line break. It then ends the last new line, which must therefore
    // have the same format as the line above.
    const isAdded = start === at && added.length() > 0;
    if (isAdded && isJoinedByUndo(lineStart) && lineBreak.diff(lineBreakOf(old[start - 1])).length() === 0) {
      const inserted = lineBreak.concat(added.slice(0, added.length() - 1));
      change = change
        .slice(0, change.length() - 1)
        .concat(inserted)
        .retain(1 + unchanged);
      continue;
    }
    change = change.concat(changeOfLines(old.slice(start, at), written[start] ?? [])).retain(unchanged);
  }
  return change.chop();
}

/**
 * Returns the change from `before` to `after`, and the new selection. The selection is null when the editor can move it
 * itself. If the cursor is in an empty line, the user may be about to type there, so this line stays, even if a colleague
 * has deleted it or written in it. Otherwise, the user's next letters would end up in a colleague's line. For the same
 * reason, an empty line stays if the line that the user has just typed disappears, for example because it was typed offline
 * and is now in a separate note. `isKept` is true when `after` lacks this empty line.
 */
function changeAroundCursor(
  editor: Quill,
  before: Delta,
  after: Delta,
): { change: Delta; selection: Range | null; isKept?: boolean } {
  const oldLetters = lettersOf(before);
  const isJoinedByUndo = findJoinsByUndo(editor, oldLetters);
  const change = changeByLine(before, after, isJoinedByUndo);
  const selected = editor.getSelection();
  if (!selected) return { change, selection: null };
  const { index: cursor, length } = selected;
  // `letters[index]` is the letter before the position `index`.
  const letters = `\n${lettersOf(after)}`;
  const startsLine = (index: number) => letters[index] === '\n';
  const [line, offset] = editor.getLine(cursor);
  const moved = change.transformPosition(cursor);
  const start = cursor - offset;
  const textLength = (line?.length() ?? 1) - 1;
  // True when the user has just typed this line, and `after` lacks it.
  const isGone =
    isJoinedByUndo(start) && change.transformPosition(start) === change.transformPosition(start + textLength);
  // If a colleague has moved the line, the cursor moves with it. This needs a line that is unique in both texts. Otherwise, if
  // a colleague changes one of two equal lines, the cursor would jump from this line to the other one.
  const lineText = `\n${oldLetters.slice(start, start + textLength + 1)}`;
  const newStart = letters.indexOf(lineText);
  const isUnique = [`\n${oldLetters}`, letters].every((text) => text.indexOf(lineText) === text.lastIndexOf(lineText));
  if (isUnique && newStart >= 0 && newStart !== moved - offset && textLength > 0 && offset + length <= textLength)
    return { change, selection: { index: newStart + offset, length } };
  if (length > 0 || !line || (textLength > 0 && !isGone) || line.formats().table) {
    // If a colleague has added a line directly above, the editor would leave the start of the selection above that line.
    // The user's next letter would then end up in the colleague's line, or replace it.
    const end = change.transformPosition(cursor + length, true);
    const selection = { index: moved, length: Math.max(0, end - moved) };
    return { change, selection: offset === 0 && startsLine(moved) ? selection : null };
  }
  // Finds the cursor's empty line in `after`. If a colleague has added a line directly below it, the cursor stays above.
  const ownLine = [moved, change.transformPosition(cursor, true)].find((at) => startsLine(at) && startsLine(at + 1));
  if (ownLine !== undefined) return { change, selection: { index: ownLine, length: 0 } };
  // Changes the other lines as if this line didn't exist, and then adapts the change to the text with this line.
  const emptied = new Delta().retain(start).delete(textLength);
  const others = before.compose(new Delta().retain(start).delete(textLength + 1));
  const changeOfOthers = changeByLine(others, after, (at) => isJoinedByUndo(at <= start ? at : at + textLength + 1));
  const isBelowNewLines = startsLine(changeOfOthers.transformPosition(start));
  const kept = new Delta().retain(start).insert('\n').transform(changeOfOthers, !isBelowNewLines);
  const index = kept.transformPosition(start, !isBelowNewLines);
  return { change: emptied.compose(kept), selection: { index, length: 0 }, isKept: true };
}

/**
 * Makes undo place the cursor where it has changed the text. Quill would restore the position that the cursor had before
 * the user's change, but a colleague's change can move this position to another line.
 */
function forgetUndoPositions({ history }: Quill): void {
  for (const step of [...history.stack.undo, ...history.stack.redo]) step.range = null;
  history.currentRange = null;
}

/**
 * Deletes the empty line at `index` as soon as the user has moved the cursor to another line and changes the text. The
 * server's text lacks this line, which has only stayed for the cursor. Otherwise, a line that a colleague has deleted would
 * return as an empty line with the user's next words.
 */
function deleteEmptyLineWhenLeft(editor: Quill, index: number): void {
  const [line] = editor.getLine(index);
  const check = () => {
    const lineStart = line?.domNode.isConnected && line.length() === 1 ? editor.getIndex(line) : null;
    if (lineStart !== null && editor.getSelection()?.index === lineStart) return;
    editor.off('text-change', checkSoon);
    if (lineStart !== null) editor.deleteText(lineStart, 1, 'api');
  };
  // After Enter or undo, the editor only moves the cursor after this event.
  const checkSoon = (_change: Delta, _before: Delta, source: string) => {
    if (source === 'user') queueMicrotask(check);
  };
  editor.on('text-change', checkSoon);
}

/** True when the cursor, or the whole selected text, is in the visible part of the note. */
function isSelectionInView(editor: Quill): boolean {
  const scroller = scrollerOf(editor.root);
  const range = editor.hasFocus() ? editor.getSelection() : null;
  const selected = range && editor.getBounds(range);
  if (!selected || !scroller) return false;
  const [{ top }, view] = [editor.container.getBoundingClientRect(), scroller.getBoundingClientRect()];
  return top + selected.top >= view.top && top + selected.bottom <= view.bottom;
}

/**
 * Updates the text with colleagues' changes while the user is typing. The cursor stays between the same words, and undo
 * reverts only the user's own changes. If more than `MOST_CHANGED_LETTERS` have changed, the cursor may move, and the
 * undo history is lost.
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
  const { change, selection, isKept } = changeAroundCursor(editor, before, after);
  const isInView = isSelectionInView(editor);
  editor.updateContents(change, 'api');
  if (selection) editor.setSelection(selection, 'silent');
  if (selection && isKept) deleteEmptyLineWhenLeft(editor, selection.index);
  if (change.length() > 0) forgetUndoPositions(editor);
  // A colleague's new lines can push the user's line below the edge of the window.
  if (isInView) editor.scrollSelectionIntoView();
}

export const lettersIn = (editor: Quill): string => lettersOf(editor.getContents());

/**
 * Converts a position in the old text `before` to the same place in the current text. If text was inserted exactly there,
 * the result is the position before this text, or behind it when `isBehind` is true.
 */
export function toCurrentPosition(editor: Quill, before: string, index: number, isBehind = false): number {
  const now = lettersIn(editor);
  if (changedLetters(before, now) > MOST_CHANGED_LETTERS) return index;
  // Places new lines behind the text of the line above. Otherwise, a position at the start of a line would end up in a
  // colleague's new line above it.
  const change = changeByLine(new Delta().insert(before), new Delta().insert(now), (lineStart) => lineStart > 0);
  return change.transformPosition(index, !isBehind);
}

/**
 * Long texts are loaded in portions of about this many displayed lines. The first portion is slightly larger than a
 * large window.
 */
const FIRST_LINES = 80;
const LINES_AT_ONCE = 800;
const LETTERS_PER_LINE = 80;

/**
 * Long texts are loaded in portions. Returns the end of the portion that begins at `from` and has about `size`
 * displayed lines.
 */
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
 * Loads a text into a new editor: the beginning at once, the rest in portions. Letters that are typed before `onFilled`
 * is called can be lost. Loading is faster while the editor isn't attached to the page. Returns a function that stops
 * loading.
 */
export function fillNote(quill: Quill, html: string, onFilled: () => void, first = FIRST_LINES): () => void {
  const text = convertNoteHtml(quill, html);
  let [filled, stop] = [0, () => {}];
  // Doesn't use Quill's public methods, because they read the selection each time, which is slow.
  const { editor } = quill;
  const fillOn = (size: number) => {
    const end = endOfPortion(text, filled, size);
    editor.insertContents(quill.getLength() - 1, text.slice(filled, end));
    filled = end;
    if (filled < text.length()) {
      stop = afterPaint(() => fillOn(LINES_AT_ONCE));
      return;
    }
    // Removes the empty line with which a new editor begins.
    if (filled > 0) editor.deleteText(quill.getLength() - 1, 1);
    quill.history.clear();
    onFilled();
  };
  fillOn(first);
  return () => stop();
}
