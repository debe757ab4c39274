import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { attempt } from './attempt';
import { PILL, selectNode } from './caretInPill';
import { restoreEmptyLine } from './emptyLine';
import { revealCaret } from './revealCaret';
import { contentBetween, withTouchedPills } from './touchedPills';

/*
 * A caret index is the number of text characters before the caret. Line breaks are not counted, so the positions before
 * and after a break have the same index. That's why `EditableField` also stores the exact position.
 */

const LINE_BREAK = '<br>';

export function getCaretIndex(element: HTMLElement): number {
  const count = attempt('getCaretIndex', () => {
    const selection = getSelection();
    if (!selection?.rangeCount) return 0;
    const { endContainer, endOffset } = selection.getRangeAt(0);
    const before = document.createRange();
    before.selectNodeContents(element);
    before.setEnd(endContainer, endOffset);
    return before.toString().length;
  });
  return count ?? 0;
}

/** An index between two lines means the end of the first line, or with `isLineStart` the start of the second one. */
export function setCaretIndex(element: HTMLElement, index: number, isLineStart = false): void {
  attempt('setCaretIndex', () => {
    const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    let before = 0;
    let last: Node | null = null;
    while (texts.nextNode()) {
      last = texts.currentNode;
      const length = last.nodeValue?.length ?? 0;
      if (before + length > index || (before + length === index && !isLineStart)) {
        getSelection()?.collapse(last, index - before);
        return;
      }
      before += length;
    }
    if (last) getSelection()?.collapse(last, last.nodeValue?.length);
  });
}

export function placeCaretAtEnd(element: HTMLElement): void {
  attempt('placeCaretAtEnd', () => {
    element.focus();
    // `focus()` has no effect while the user is typing in another field. Placing the caret would still take the focus
    // away from that field.
    if (document.activeElement !== element) return;
    const selection = getSelection();
    selection?.selectAllChildren(element);
    selection?.collapseToEnd();
    let last: Node = element;
    while (last.lastChild) last = last.lastChild;
    if (last.nodeName !== 'BR') return;
    // The caret looks the same on both sides of this <br>. But behind it, an input method would leave the first letter
    // of a Japanese word in the text.
    selectNode(last);
    selection?.collapseToStart();
  });
}

/**
 * Returns the element that contains the caret. With `next`, which only code outside this repository uses, returns the
 * element after the caret's node.
 */
export function getSelectionElement(next = false): Element | null {
  const node = getSelection()?.anchorNode;
  const wanted = next ? node?.nextSibling : node;
  if (wanted instanceof Element) return wanted;
  return next ? null : (node?.parentElement ?? null);
}

/** Returns the input's child node in which the caret is, for code outside this repository. */
export function getCurrentElement(input: HTMLElement): ChildNode | undefined {
  return attempt('getCurrentElement', () => {
    const index = getCaretIndex(input);
    let length = 0;
    return [...input.childNodes].find((child) => {
      length += child.textContent?.length ?? 0;
      return length >= index;
    });
  });
}

/** Fallback for browsers without `execCommand`. The user can't undo this change. */
function replaceSelection(html: string): void {
  const selection = getSelection();
  if (!selection?.rangeCount) return;
  const range = selection.getRangeAt(0);
  range.deleteContents();
  const content = range.createContextualFragment(html);
  const { lastChild } = content;
  range.insertNode(content);
  if (!lastChild) return;
  range.setStartAfter(lastChild);
  range.collapse(true);
  selection.removeAllRanges();
  selection.addRange(range);
}

/** Returns the number of line breaks after `range`. Null when there is more text in its line. */
function countLinesBelow(input: HTMLElement, { endContainer, endOffset }: Range): number | null {
  const rest = contentBetween([endContainer, endOffset], [input, input.childNodes.length]);
  const [restOfLine = '', ...linesBelow] = rest.innerHTML.split(LINE_BREAK);
  return restOfLine.replace(/<[^>]*>/g, '') ? null : linesBelow.length;
}

/**
 * Replaces the selection with HTML in a way that the user can undo, and puts the caret after it. This works around two
 * habits of Chromium:
 * - It merges the HTML with a mention that touches the selection. So these mentions are replaced by copies.
 * - At the end of a line, it drops one line break. So another one is inserted, and the caret is placed before it.
 * Firefox, in which some users open the browser tab, drops none, but needs a line break at the end of the text.
 */
function write(html: string): void {
  const selection = getSelection();
  const input = getSelectionElement()?.closest<HTMLElement>('[contenteditable]');
  if (!selection?.rangeCount || !input) return;
  restoreEmptyLine(input);
  const range = selection.getRangeAt(0);
  const whole = withTouchedPills(range);
  const before = contentBetween([whole.startContainer, whole.startOffset], [range.startContainer, range.startOffset]);
  const after = contentBetween([range.endContainer, range.endOffset], [whole.endContainer, whole.endOffset]);
  const textAfter = after.textContent ?? '';
  const isNewLine = html.endsWith(LINE_BREAK);
  const linesBelow = isNewLine && !textAfter ? countLinesBelow(input, whole) : null;

  selection.removeAllRanges();
  selection.addRange(whole);
  const isOverPill = !range.collapsed && [...input.querySelectorAll(PILL)].some((pill) => range.intersectsNode(pill));
  // Without the <span>, Chromium would keep the selected mention and only replace the name in it.
  const inserted = isOverPill ? html.replace(/^[^<]+/, '<span>$&</span>') : html;
  const isFirefox = navigator.userAgent.includes('Firefox');
  if (isFirefox && linesBelow === 0) input.append(document.createElement('br'));
  const dropped = isFirefox || linesBelow === null ? '' : LINE_BREAK;
  const written = before.innerHTML + inserted + after.innerHTML + dropped;
  // `insertHTML` is also used for plain text, because `insertText` takes ten times as long if there are line breaks.
  if (!document.execCommand?.('insertHTML', false, written)) replaceSelection(written);

  if (textAfter) setCaretIndex(input, getCaretIndex(input) - textAfter.length, isNewLine);
  if (linesBelow === null) return;
  const next = [...input.querySelectorAll('br')].at(-Math.max(1, linesBelow));
  if (next) range.setStartBefore(next);
  selection.collapse(range.startContainer, range.startOffset);
}

/** Deletes the selection in a way that the user can undo. */
export function deleteSelection(): void {
  if (!document.execCommand?.('delete')) getSelection()?.deleteFromDocument();
}

export function insertLineBreak(input: HTMLElement): void {
  attempt('insertLineBreak', () => write(LINE_BREAK));
  revealCaret(input);
}

export function pasteCaretAt(mode: 'html' | 'text', content: string): void {
  attempt('pasteCaretAt', () => {
    if (mode === 'html') write(content);
    else write(escapeHtmlText(content).replace(/\r\n?|\n/g, LINE_BREAK));
  });
}
