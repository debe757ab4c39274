import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { hasMarkdownSyntax } from '../../foundation/messageText/messageClassifier';
import { withoutAddedLines } from '../../foundation/messageText/withoutAddedLines';
import { attempt } from './attempt';
import { pasteCaretAt } from './caret';
import { isCaretInPill, PILL } from './caretInPill';
import type { EditableField } from './EditableField';
import { groupLines } from './groupLines';
import { joinCells } from './joinCells';
import { pastedHtmlText } from './pastedHtmlText';
import { pastedHtmlToMarkdown } from './pastedHtmlToMarkdown';
import { revealCaret } from './revealCaret';
import { contentBetween } from './touchedPills';
import { writtenTextToHtml } from './writtenTextToHtml';

/**
 * Clipboard format that preserves mentions and line breaks between the app's own inputs. Other programs get only the
 * names of mentions.
 */
const MARKUP_TYPE = 'application/x-message-markup';

/** Handles copying, cutting and dragging in an input. */
export function copySelection(event: ClipboardEvent | DragEvent): void {
  attempt('copySelection', () => {
    const selection = getSelection();
    const data = 'dataTransfer' in event ? event.dataTransfer : event.clipboardData;
    if (!data || !selection?.rangeCount || selection.isCollapsed) return;
    const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
    const holder = contentBetween([startContainer, startOffset], [endContainer, endOffset]);
    let text = selection.toString();
    let markup = text;
    if (holder.querySelector(PILL)) {
      const content = editorHtmlToMarkup(holder.innerHTML);
      // `content` lacks the spaces and line breaks at both ends.
      const [start = '', end = ''] = [/^\s*/, /\s*$/].map((blanks) => blanks.exec(text)?.[0]);
      markup = start + content.body + end;
      text = content.text;
    }
    data.setData(MARKUP_TYPE, markup);
    data.setData('text/plain', text);
    // Without formatting, other programs get only the text, because HTML would change the spaces of code.
    if (hasMarkdownSyntax(text)) data.setData('text/html', writtenTextToHtml(text));
    else data.clearData('text/html');
    // `preventDefault` would cancel the drag.
    if (event.type === 'dragstart') return;
    event.preventDefault();
    if (event.type === 'cut') document.execCommand?.('delete');
  });
}

/** Pastes the clipboard as text with line breaks and mentions. An input must not contain any other HTML. */
export function pasteText(field: EditableField, data: DataTransfer | null): void {
  attempt('handlePasteDiv', () => {
    if (!data) return;
    const html = data.getData('text/html');
    // Line breaks within a paragraph have their own characters in presentations, and in most programs on a Mac.
    const written = data.getData('text/plain').replace(/[\v\u2028]/g, '\n');
    const copied = joinCells(withoutAddedLines(written, html), html) || pastedHtmlText(html);
    // Cells of a spreadsheet, and paragraphs selected with a triple click, end with a line break in the plain text.
    // Without this, the user would go on typing on a new line.
    const plain = html ? copied.replace(/[\r\n]+$/, '') : copied;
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
