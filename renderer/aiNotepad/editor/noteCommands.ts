import type Quill from 'quill/core';
import { TableContainer } from 'quill/formats/table';
import type Table from 'quill/modules/table';
import { rememberedSelection } from './noteEditorHelpers';

const LIST_KINDS: Record<string, string[]> = { check: ['checked', 'unchecked'] };

/** True when the selection has the format. Ticked and open items both count as a checklist. */
export function hasFormat(formats: Record<string, unknown>, format: string, value?: unknown): boolean {
  const current = formats[format];
  if (value === undefined) return Boolean(current);
  return (LIST_KINDS[String(value)] ?? [value]).includes(current as string);
}

/**
 * Adds a format to the selection, or removes it. After a click on the toolbar, the last selection in the text is used.
 */
export function toggleFormat(editor: Quill, format: string, value?: unknown): void {
  const range = rememberedSelection(editor);
  editor.focus();
  editor.setSelection(range, 'silent');
  const isOn = hasFormat(editor.getFormat(range), format, value);
  editor.history.cutoff();
  const wanted = value === 'check' ? 'unchecked' : (value ?? true);
  editor.format(format, isOn ? false : wanted, 'user');
}

export type LineStyle = '1' | '2' | '3' | '' | 'blockquote';

export function styleOf({ blockquote, header }: Record<string, unknown>): LineStyle {
  if (blockquote) return 'blockquote';
  return header === 1 || header === 2 || header === 3 ? (String(header) as LineStyle) : '';
}

export function setLineStyle(editor: Quill, style: LineStyle): void {
  const range = rememberedSelection(editor);
  editor.focus();
  editor.setSelection(range, 'silent');
  editor.history.cutoff();
  // A single call, because Quill would add the second one to the last undo step if the first one changed nothing.
  const formats = { header: Number(style) || false, blockquote: style === 'blockquote' };
  editor.formatLine(range.index, range.length, formats, 'user');
}

const TABLE_SIZE = 3;

export function insertTable(editor: Quill): void {
  const table = editor.getModule('table') as Table;
  const range = rememberedSelection(editor);
  // Inserts the table below the line of the cursor, or below the row if the cursor is in another table. Otherwise, the
  // text before the cursor would move into the first cell, or the row would be split.
  const row = table.getTable(range)[1];
  const above = row ?? editor.getLine(range.index)[0];
  const start = above ? editor.getIndex(above) : range.index;
  // In an empty line, the table takes its place, except for the title. Directly below another table, the new rows would
  // become part of it.
  const isBelow = range.index > start || start === 0 || above?.prev instanceof TableContainer;
  const position = above && isBelow ? start + above.length() : range.index;
  editor.focus();
  editor.history.cutoff();
  if (position === editor.getLength()) editor.insertText(position, '\n', 'user');
  editor.setSelection(position, 0, 'silent');
  // In another table, the new rows get its columns. Otherwise, it could get more, and the cursor would be in the old row.
  table.insertTable(TABLE_SIZE, row?.children.length ?? TABLE_SIZE);
  // Otherwise, undoing the first words in the table would move the cursor out of the table.
  editor.history.currentRange = editor.getSelection();
}

/**
 * Inserts an uploaded image. The cursor moves behind the image, unless the user has moved the cursor elsewhere
 * meanwhile.
 */
export function insertImage(editor: Quill, index: number, address: string): void {
  const isAwaited = editor.getSelection()?.index === index;
  editor.insertEmbed(index, 'image', address, editor.isEnabled() ? 'user' : 'api');
  if (isAwaited) editor.setSelection(index + 1, 0, 'silent');
}
