import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { attempt } from './attempt';
import { pasteCaretAt } from './caret';
import { isCaretInPill, PILL } from './caretInPill';
import type { EditableField } from './EditableField';
import { groupLines } from './groupLines';
import { pastedHtmlText } from './pastedHtmlText';
import { pastedHtmlToMarkdown } from './pastedHtmlToMarkdown';
import { revealCaret } from './revealCaret';
import { contentBetween } from './touchedPills';
import { writtenTextToHtml } from './writtenTextToHtml';

/** Clipboard format that preserves mentions between the app's own inputs. Other programs get only the names. */
const MARKUP_TYPE = 'application/x-message-markup';

/** Handles copy and cut in an input. */
export function copySelection(event: ClipboardEvent): void {
  attempt('copySelection', () => {
    const selection = getSelection();
    if (!event.clipboardData || !selection?.rangeCount || selection.isCollapsed) return;
    const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
    const holder = contentBetween([startContainer, startOffset], [endContainer, endOffset]);
    let text = selection.toString();
    if (holder.querySelector(PILL)) {
      const content = editorHtmlToMarkup(holder.innerHTML);
      // `content` lacks the spaces and line breaks at both ends.
      const [start = '', end = ''] = [/^\s*/, /\s*$/].map((blanks) => blanks.exec(text)?.[0]);
      event.clipboardData.setData(MARKUP_TYPE, start + content.body + end);
      text = content.text;
    }
    event.clipboardData.setData('text/plain', text);
    event.clipboardData.setData('text/html', writtenTextToHtml(text));
    event.preventDefault();
    if (event.type === 'cut') document.execCommand?.('delete');
  });
}

/** Pastes the clipboard as text with line breaks and mentions. An input must not contain any other HTML. */
export function pasteText(field: EditableField, data: DataTransfer | null): void {
  attempt('handlePasteDiv', () => {
    if (!data) return;
    const html = data.getData('text/html');
    const plain = data.getData('text/plain') || pastedHtmlText(html);
    const text = data.getData(MARKUP_TYPE) || pastedHtmlToMarkdown(plain, html);
    pasteCaretAt('html', groupLines(markupToEditorHtml(text)));
    revealCaret(field.element);
    field.reportChange();
  });
}

export function handlePaste(field: EditableField, event: ClipboardEvent): void {
  attempt('handlePasteDiv', () => {
    event.preventDefault();
    field.element.focus();
    if (isCaretInPill()) return;
    const paste = () => pasteText(field, event.clipboardData);
    if (field.settings.handlePaste) field.settings.handlePaste(event, paste);
    else paste();
  });
}
