import type Quill from 'quill/core';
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
  editor.format('header', style === 'blockquote' || !style ? false : Number(style), 'user');
  editor.format('blockquote', style === 'blockquote', 'user');
}

const TABLE_SIZE = 3;

export function insertTable(editor: Quill): void {
  const { index } = rememberedSelection(editor);
  const [line, offset] = editor.getLine(index);
  // Inserts the table below a line with text. Otherwise, the text before the cursor would move into the first cell.
  const position = line && offset > 0 ? index - offset + line.length() : index;
  editor.focus();
  if (position === editor.getLength()) editor.insertText(position, '\n', 'user');
  editor.setSelection(position, 0, 'silent');
  (editor.getModule('table') as { insertTable(rows: number, columns: number): void }).insertTable(
    TABLE_SIZE,
    TABLE_SIZE,
  );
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
