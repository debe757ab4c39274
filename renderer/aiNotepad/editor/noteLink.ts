import type Quill from 'quill/core';
import type { Range } from 'quill/core';
import Link from 'quill/formats/link';
import { linkAddress, normalizeLinkInput } from './normalizeLinkInput';
import { lettersIn, toCurrentPosition } from './noteHtml';

/** A link that the user views or edits. If the range is empty, the link has no text yet. */
export interface EditedLink {
  range: Range;
  /** The note's text to which `range` refers. Colleagues can change the text while the user is typing the address. */
  text: string;
  address: string;
  isEdited: boolean;
}

/** Returns the link at a position, or null. A link that is partly bold consists of several elements. */
export function linkAt(editor: Quill, index: number): EditedLink | null {
  const [link, offset] = editor.scroll.descendant(Link, index);
  if (!link) return null;
  const address = String(Link.formats(link.domNode));
  let start = index - offset;
  let end = start + link.length();
  while (start > 0 && editor.getFormat(start - 1, 1).link === address) start -= 1;
  while (editor.getFormat(end, 1).link === address) end += 1;
  const range = { index: start, length: end - start } as Range;
  return { range, text: lettersIn(editor), address, isEdited: false };
}

/** Returns the word at a position, which is everything between the spaces around it. Null when there is none. */
function wordAt(editor: Quill, index: number): Range | null {
  const [line, offset] = editor.getLine(index);
  if (!line) return null;
  const text = editor.getText(index - offset, line.length() - 1);
  const before = /\S*$/.exec(text.slice(0, offset))?.[0].length ?? 0;
  const after = /^\S*/.exec(text.slice(offset))?.[0].length ?? 0;
  return before + after > 0 ? ({ index: index - before, length: before + after } as Range) : null;
}

const suggestFor = (editor: Quill, range: Range): EditedLink => {
  const { link } = editor.getFormat(range);
  const address = typeof link === 'string' ? link : normalizeLinkInput(editor.getText(range));
  return { range, text: lettersIn(editor), address, isEdited: true };
};

/**
 * Returns the link that the user wants to add or edit. It covers the selection, or else the link at the cursor, or else
 * the word at the cursor. Without any of these, it has no text yet.
 */
export function beginLink(editor: Quill, range: Range): EditedLink {
  if (range.length > 0) return suggestFor(editor, range);
  const known = linkAt(editor, range.index);
  if (known) return { ...known, isEdited: true };
  const word = wordAt(editor, range.index);
  // Doesn't select the word in the text. Otherwise, if the user closed the link box, the next typed letter would
  // replace the word.
  if (word) return suggestFor(editor, word);
  return { range, text: lettersIn(editor), address: '', isEdited: true };
}

/** Saves a link. An empty address removes it. */
export function saveLink(editor: Quill, { range, text: before }: EditedLink, typed: string): void {
  const address = linkAddress(typed);
  const start = toCurrentPosition(editor, before, range.index, range.length > 0);
  const end = toCurrentPosition(editor, before, range.index + range.length);
  editor.history.cutoff();
  if (end > start) {
    editor.formatText(start, end - start, 'link', address || false, 'user');
    editor.setSelection(end, 0, 'silent');
  } else if (address) {
    const text = typed.trim();
    editor.insertText(start, text, 'link', address, 'user');
    editor.setSelection(start + text.length, 0, 'silent');
  }
}

/** Removes the selected links. Without a selection, removes the whole link at the cursor or right before it. */
export function removeLink(editor: Quill, range: Range): void {
  const atCursor = range.length > 0 ? null : (linkAt(editor, range.index) ?? linkAt(editor, range.index - 1));
  const { index, length } = atCursor?.range ?? range;
  editor.formatText(index, length, 'link', false, 'user');
}
