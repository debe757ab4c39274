import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { PILL, pillAround } from './caretInPill';

type Place = [node: Node, offset: number];

const asPill = (node: Node | null | undefined) => (node instanceof Element && node.matches(PILL) ? node : null);

/** Extends a range to the mentions that it touches, and to further mentions directly beside those. */
export function withTouchedPills(range: Range): Range {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const isText = (node: Node) => node.nodeType === Node.TEXT_NODE;
  const previous = isText(startContainer)
    ? startOffset === 0 && startContainer.previousSibling
    : startContainer.childNodes[startOffset - 1];
  const next = isText(endContainer)
    ? endOffset === endContainer.nodeValue?.length && endContainer.nextSibling
    : endContainer.childNodes[endOffset];
  const whole = range.cloneRange();
  let pill = pillAround(startContainer) ?? asPill(previous || null);
  for (; pill; pill = asPill(pill.previousSibling)) whole.setStartBefore(pill);
  pill = pillAround(endContainer) ?? asPill(next || null);
  for (; pill; pill = asPill(pill.nextSibling)) whole.setEndAfter(pill);
  return whole;
}

/**
 * Returns the HTML for a mention that becomes plain text. Without the <span>, Chromium would keep the mention and only
 * replace the name in it.
 */
export const plainPillHtml = (text: string): string => text && `<span>${escapeHtmlText(text)}</span>`;

/** Returns a copy of the content between two places. A mention of which only a part is copied becomes plain text. */
export function contentBetween(start: Place, end: Place): HTMLElement {
  const range = document.createRange();
  range.setStart(...start);
  range.setEnd(...end);
  // A range inside a mention doesn't include its element, even if the complete name is selected.
  const whole = pillAround(range.commonAncestorContainer);
  if (whole && whole.textContent === range.toString()) range.selectNode(whole);
  const content = document.createElement('div');
  content.append(range.cloneContents());
  for (const pill of content.querySelectorAll(PILL)) {
    const text = pill.textContent ?? '';
    if (text !== pill.getAttribute('data-label')) pill.outerHTML = plainPillHtml(text);
  }
  return content;
}
