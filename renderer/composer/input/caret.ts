import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { attempt } from './attempt';
import { caretInPill, PILL, selectNode } from './caretInPill';
import { revealCaret } from './revealCaret';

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
  });
}

/** Returns the element that contains the caret. With `next`, returns the element after the caret's node. */
export function getSelectionElement(next = false): Element | null {
  const found = attempt('getSelectionElement', () => {
    const node = getSelection()?.anchorNode;
    const wanted = next ? node?.nextSibling : node;
    if (wanted instanceof Element) return wanted;
    return next ? null : (node?.parentElement ?? null);
  });
  return found ?? null;
}

/** Returns the input's child node in which the caret is. */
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

/** Replaces the selection with HTML in a way that the user can undo. */
function write(html: string): void {
  const { pill, at } = caretInPill() ?? {};
  let written = html;
  if (pill && at !== 'inside') {
    // Text that is inserted next to a mention would become part of it. So the mention is selected too, and inserted
    // again together with the text.
    selectNode(pill);
    written = at === 'end' ? pill.outerHTML + html : html + pill.outerHTML;
  }
  // `insertHTML` is also used for plain text, because `insertText` takes ten times as long if there are line breaks.
  if (!document.execCommand?.('insertHTML', false, written)) replaceSelection(written);
  const next = at === 'start' ? caretInPill()?.pill : null;
  if (next) getSelection()?.collapse(next.parentNode, [...(next.parentNode?.childNodes ?? [])].indexOf(next));
}

/** Deletes the selection in a way that the user can undo. */
export function deleteSelection(): void {
  if (!document.execCommand?.('delete')) getSelection()?.deleteFromDocument();
}

/**
 * True when the caret is on an empty last line. Chromium removes the <br> of that line when something is inserted, so
 * the <br> must be inserted again.
 */
function isOnEmptyLastLine(input: HTMLElement): boolean {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  const next = focusNode === input ? input.childNodes[focusOffset] : null;
  return next?.nodeName === 'BR' && next === input.lastChild;
}

/**
 * Returns the HTML for a new line. At the end of the text, this is two line breaks, because a single one isn't visible
 * there.
 */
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

/**
 * Turns a mention into plain text if the caret or the selection is inside its name. Call this before inserting
 * something there. Otherwise, a line break would get lost, and the user couldn't undo a paste.
 */
export function dissolvePillAtCaret(input: HTMLElement): void {
  const selection = getSelection();
  const { anchorNode, focusNode } = selection ?? {};
  const pill = anchorNode?.parentElement?.closest(PILL);
  const isBeside = selection?.isCollapsed && caretInPill()?.at !== 'inside';
  if (!selection || !pill?.contains(focusNode as Node) || isBeside) return;
  const end = getCaretIndex(input);
  const start = end - selection.toString().length;
  selectNode(pill);
  write(`<span>${escapeHtmlText(pill.textContent ?? '')}</span>`);
  setCaretIndex(input, start, true);
  const { focusNode: first, focusOffset: from } = selection;
  setCaretIndex(input, end);
  if (first && selection.focusNode) selection.setBaseAndExtent(first, from, selection.focusNode, selection.focusOffset);
}

/** Returns the node directly before or after a place in the input. */
function nodeBeside(input: HTMLElement, place: Node, child: Node | undefined, side: 'previous' | 'next'): Node | null {
  if (child) return child;
  for (let node: Node | null = place; node && node !== input; node = node.parentNode) {
    const sibling = node[`${side}Sibling`];
    if (sibling) return sibling;
  }
  return null;
}

/** True when the selection ends directly before a <br>. */
function isBeforeLineBreak(input: HTMLElement): boolean {
  const selection = getSelection();
  if (!selection?.rangeCount) return false;
  const { endContainer: place, endOffset } = selection.getRangeAt(0);
  if (endOffset < (place.nodeValue?.length ?? 0)) return false;
  return nodeBeside(input, place, place.childNodes[endOffset], 'next')?.nodeName === 'BR';
}

/**
 * Begins a new line at the end of a line that isn't the last one. Chromium removes the <br> after the caret when another
 * one is inserted there, so two are inserted. The caret then moves back between them.
 */
function insertLineBelow(input: HTMLElement): void {
  write(LINE_BREAK + LINE_BREAK);
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  const last = focusNode && nodeBeside(input, focusNode, focusNode.childNodes[focusOffset - 1], 'previous');
  if (last?.nodeName !== 'BR' || last.previousSibling?.nodeName !== 'BR') return;
  const between = document.createRange();
  between.setStartBefore(last);
  getSelection()?.collapse(between.startContainer, between.startOffset);
}

export function insertLineBreak(input: HTMLElement): void {
  attempt('insertLineBreak', () => {
    dissolvePillAtCaret(input);
    const isAtLineEnd = 'execCommand' in document && !isOnEmptyLastLine(input) && isBeforeLineBreak(input);
    if (isAtLineEnd) insertLineBelow(input);
    else write(lineBreakAtCaret(input));
  });
  revealCaret(input);
}

export function pasteCaretAt(mode: 'html' | 'text', content: string): void {
  attempt('pasteCaretAt', () => {
    if (mode === 'html') write(content);
    else write(escapeHtmlText(content).replace(/\r\n?|\n/g, LINE_BREAK));
  });
}
