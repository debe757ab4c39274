import type Quill from 'quill/core';
import { rememberedSelection } from './noteEditorHelpers';

const LIST_KINDS: Record<string, string[]> = { check: ['checked', 'unchecked'] };

/** Whether the selection has a format; a checklist's items are ticked or not. */
export function hasFormat(formats: Record<string, unknown>, format: string, value?: unknown): boolean {
  const current = formats[format];
  if (value === undefined) return Boolean(current);
  return (LIST_KINDS[String(value)] ?? [value]).includes(current as string);
}

/** Gives the selection a format, or takes it away. From the toolbar it works on what was selected before. */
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
  const range = rememberedSelection(editor);
  editor.focus();
  editor.setSelection(range, 'silent');
  (editor.getModule('table') as { insertTable(rows: number, columns: number): void }).insertTable(
    TABLE_SIZE,
    TABLE_SIZE,
  );
}

/** Puts in a stored picture. Whoever waits for it goes on after it, whoever has written on stays where they are. */
export function insertImage(editor: Quill, index: number, address: string): void {
  const isAwaited = editor.getSelection()?.index === index;
  editor.insertEmbed(index, 'image', address, editor.isEnabled() ? 'user' : 'api');
  if (isAwaited) editor.setSelection(index + 1, 0, 'silent');
}
