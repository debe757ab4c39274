import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { attempt } from './attempt';
import { dissolvePillAtCaret, pasteCaretAt } from './caret';
import { caretInPill, PILL } from './caretInPill';
import type { EditableField } from './EditableField';
import { groupLines } from './groupLines';
import { pastedHtmlText } from './pastedHtmlText';
import { pastedHtmlToMarkdown } from './pastedHtmlToMarkdown';
import { repairAllMentions } from './repairMentionPill';
import { revealCaret } from './revealCaret';
import { writtenTextToHtml } from './writtenTextToHtml';

/** Clipboard format that preserves mentions between the app's own inputs. Other programs get only the names. */
const MARKUP_TYPE = 'application/x-message-markup';

/** Handles copy and cut in an input. */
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
    dissolvePillAtCaret(field.element);
    pasteCaretAt('html', groupLines(markupToEditorHtml(text)));
    repairAllMentions(field.element);
    revealCaret(field.element);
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
