import { editorHtmlToMarkup, escapeHtmlText, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { attempt } from './attempt';
import { pasteCaretAt } from './caret';
import { caretInPill, PILL } from './caretInPill';
import type { EditableField } from './EditableField';
import { pastedHtmlToMarkdown } from './pastedHtmlToMarkdown';

/** Tells the client's own inputs of the mentions in a copied text, which other programs know as names. */
const MARKUP_TYPE = 'application/x-message-markup';

/** The inline marks of a message, as other programs write them. */
const marks: ReadonlyArray<readonly [marker: RegExp, tag: string]> = [
  [/\*\*(?=\S)([^\n]*?\S)\*\*/g, 'b'],
  [/~~(?=\S)([^\n]*?\S)~~/g, 's'],
  [/`([^`\n]+)`/g, 'code'],
  [/(?<![\p{L}\p{N}_])_(?=\S)([^\n]*?\S)_(?![\p{L}\p{N}_])/gu, 'i'],
];

const toFormattedHtml = (text: string): string =>
  marks
    .reduce((html, [marker, tag]) => html.replace(marker, `<${tag}>$1</${tag}>`), escapeHtmlText(text))
    .replace(/\n/g, '<br>');

/** For a copy or cut in an input. */
export function copySelection(event: ClipboardEvent): void {
  attempt('copySelection', () => {
    const selection = getSelection();
    if (!event.clipboardData || !selection?.rangeCount || selection.isCollapsed) return;
    const holder = document.createElement('div');
    holder.append(selection.getRangeAt(0).cloneContents());
    let text = selection.toString();
    if (holder.querySelector(PILL)) {
      const content = editorHtmlToMarkup(holder.innerHTML);
      event.clipboardData.setData(MARKUP_TYPE, content.body);
      text = content.text;
    }
    event.clipboardData.setData('text/plain', text);
    event.clipboardData.setData('text/html', toFormattedHtml(text));
    event.preventDefault();
    if (event.type === 'cut') document.execCommand?.('delete');
  });
}

/** Pastes as text whatever it was: nothing but text, line breaks and mentions gets into an input. */
export function pasteText(field: EditableField, data: DataTransfer | null): void {
  attempt('handlePasteDiv', () => {
    if (!data) return;
    const written = data.getData(MARKUP_TYPE);
    const text = written || pastedHtmlToMarkdown(data.getData('text/plain'), data.getData('text/html'));
    pasteCaretAt('html', markupToEditorHtml(text));
    field.reportChange();
  });
}

export function handlePaste(field: EditableField, event: ClipboardEvent): void {
  attempt('handlePasteDiv', () => {
    event.preventDefault();
    field.element.focus();
    if (caretInPill()?.at === 'inside') return;
    const paste = () => pasteText(field, event.clipboardData);
    if (field.settings.handlePaste) field.settings.handlePaste(event, paste);
    else paste();
  });
}
