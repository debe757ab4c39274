import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { attempt } from './attempt';
import { caretInPill, selectNode } from './caretInPill';
import { revealCaret } from './revealCaret';

/*
 * A caret index counts the characters of text before the caret. Line breaks count nothing, so two carets beside a break
 * have the same index: `EditableField` keeps the place itself beside it.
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

export function setCaretIndex(element: HTMLElement, index: number): void {
  attempt('setCaretIndex', () => {
    const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    let before = 0;
    let last: Node | null = null;
    while (texts.nextNode()) {
      last = texts.currentNode;
      const length = last.nodeValue?.length ?? 0;
      if (before + length >= index) {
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
    // A selection takes the focus too, from whoever writes elsewhere, and so does one behind a panel.
    if (document.activeElement !== element) return;
    const selection = getSelection();
    selection?.selectAllChildren(element);
    selection?.collapseToEnd();
  });
}

/** The element that the caret stands in, or what follows the caret's node. */
export function getSelectionElement(next = false): Element | null {
  const found = attempt('getSelectionElement', () => {
    const node = getSelection()?.anchorNode;
    const wanted = next ? node?.nextSibling : node;
    if (wanted instanceof Element) return wanted;
    return next ? null : (node?.parentElement ?? null);
  });
  return found ?? null;
}

/** The child of the input that the caret stands in. */
function getCurrentElement(input: HTMLElement): ChildNode | undefined {
  return attempt('getCurrentElement', () => {
    const index = getCaretIndex(input);
    let length = 0;
    return [...input.childNodes].find((child) => {
      length += child.textContent?.length ?? 0;
      return length >= index;
    });
  });
}

/** For engines without editing commands: the same result, which can't be undone. */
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

/** Writes in place of the selection as typing does, so that it can be undone. */
function write(html: string): void {
  const { pill, at } = caretInPill() ?? {};
  let written = html;
  if (pill && at !== 'inside') {
    // What is written beside a mention would land in it, so both are written.
    selectNode(pill);
    written = at === 'end' ? pill.outerHTML + html : html + pill.outerHTML;
  }
  // The engine's own text command takes ten times as long once there are line breaks.
  if (!document.execCommand?.('insertHTML', false, written)) replaceSelection(written);
  const next = at === 'start' ? caretInPill()?.pill : null;
  if (next) getSelection()?.collapse(next.parentNode, [...(next.parentNode?.childNodes ?? [])].indexOf(next));
}

/** As a key does it, so that it can be undone. */
export function deleteSelection(): void {
  if (!document.execCommand?.('delete')) getSelection()?.deleteFromDocument();
}

/** The caret stands on an empty last line, whose own break the engine takes away when something is written there. */
function isOnEmptyLastLine(input: HTMLElement): boolean {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  const next = focusNode === input ? input.childNodes[focusOffset] : null;
  return next?.nodeName === 'BR' && next === input.lastChild;
}

/** A break at the very end shows only with a second one, on which the caret then stands. */
function lineBreakAtCaret(input: HTMLElement): string {
  if (isOnEmptyLastLine(input)) return LINE_BREAK + LINE_BREAK;
  const child = getCurrentElement(input);
  if (!child) return LINE_BREAK + LINE_BREAK;
  const before = document.createRange();
  before.selectNodeContents(input);
  before.setEndAfter(child);
  const isInside = getCaretIndex(input) < before.toString().length;
  const next = child.nextSibling;
  const isFollowed = next instanceof Element || Boolean(next?.nodeValue);
  return isInside || isFollowed ? LINE_BREAK : LINE_BREAK + LINE_BREAK;
}

export function insertLineBreak(input: HTMLElement): void {
  attempt('insertLineBreak', () => write(lineBreakAtCaret(input)));
  revealCaret(input);
}

export function pasteCaretAt(mode: 'html' | 'text', content: string): void {
  attempt('pasteCaretAt', () => {
    if (mode === 'html') write(content);
    else write(escapeHtmlText(content).replace(/\r\n?|\n/g, LINE_BREAK));
  });
}
