import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { pastedHtmlToMarkdown } from './pastedHtmlToMarkdown';

/** The tags that are kept in copied text. Colours, positions and images of the page aren't copied. */
const INLINE_TAGS = new Set('b strong i em s del code a'.split(' '));
const BLOCK_TAGS = new Set('p h1 h2 h3 h4 h5 h6 blockquote pre ul ol li table thead tbody tr th td'.split(' '));
/**
 * If only a part of a list or table is selected, the tags of the list or table are copied too. Single items or rows
 * make no sense without them.
 */
const WHOLES = 'ul, ol, table';
const BOLD = /<\/?(?:b|strong|h[1-6])>/g;
const OUTSIDE_ADDRESS = /^(?:https?|mailto|tel):/i;

const tagOf = (element: Element) => element.tagName.toLowerCase();

/** True for the lists of the app's own pages, which have no bullets or numbers. Their rows are copied as normal text. */
function isPlainList(element: Element): boolean {
  const list = element.matches('ul, ol, li') && element.closest('ul, ol');
  return Boolean(list) && getComputedStyle(list as Element).listStyleType === 'none';
}

/** `itemsAbove` is the number of list items above the selection. */
function attributesOf(element: Element, itemsAbove: number): string {
  const name = { a: 'href', ol: 'start', li: 'value' }[tagOf(element)];
  const own = name && element.getAttribute(name);
  const value = name === 'start' && itemsAbove > 0 ? String(Number(own ?? 1) + itemsAbove) : own;
  return value ? ` ${name}="${escapeHtmlText(value)}"` : '';
}

function writeText(text: Text, range: Range): string {
  const start = text === range.startContainer ? range.startOffset : 0;
  const end = text === range.endContainer ? range.endOffset : text.length;
  const written = escapeHtmlText(text.data.slice(start, end));
  const parent = text.parentElement;
  const keepsBreaks = parent && !parent.closest('pre > code') && getComputedStyle(parent).whiteSpace.startsWith('pre');
  // Other programs would show several spaces as one, for example at the start of a line of code.
  return keepsBreaks ? written.replace(/ (?= )/g, '&nbsp;').replace(/\n/g, '<br>') : written;
}

function write(node: Node, range: Range): string {
  if (!range.intersectsNode(node)) return '';
  if (node instanceof Text) return writeText(node, range);
  if (!(node instanceof HTMLElement)) return '';
  const tag = tagOf(node);
  if (tag === 'br') return '<br>';
  const { display, userSelect } = getComputedStyle(node);
  if (display === 'none' || userSelect === 'none') return '';
  const parts = [...node.childNodes].map((child) => write(child, range));
  const inside = parts.join('');
  if (!inside && tag !== 'td' && tag !== 'th') return '';
  const isLinkWithin = tag === 'a' && !OUTSIDE_ADDRESS.test(node.getAttribute('href') ?? '');
  if ((INLINE_TAGS.has(tag) && !isLinkWithin) || (BLOCK_TAGS.has(tag) && !isPlainList(node))) {
    const above = [...node.childNodes].slice(0, parts.findIndex(Boolean)).filter((child) => child instanceof Element);
    return `<${tag}${attributesOf(node, above.length)}>${inside}</${tag}>`;
  }
  return display.startsWith('inline') || display === 'contents' ? inside : `<div>${inside}</div>`;
}

const writeInside = (parent: Node, range: Range): string =>
  [...parent.childNodes].map((node) => write(node, range)).join('');

/** Returns the selected part of the page as simple HTML. */
export function shownHtml(range: Range): string {
  const { commonAncestorContainer: common } = range;
  let around = common instanceof Element ? common : common.parentElement;
  while (around?.parentElement && INLINE_TAGS.has(tagOf(around))) around = around.parentElement;
  if (!around) return '';
  // Without the `<pre>` element, other programs would show several lines of code as one.
  const isCode = around.matches('pre') && around.querySelector('code') && range.toString().includes('\n');
  if (isCode) return write(around, range);
  const isPart = around.matches(`${WHOLES}, thead, tbody, tr`);
  return isPart ? write(around.closest(WHOLES) ?? around, range) : writeInside(around, range);
}

/** Called when the user copies text from the page. The browser itself would also copy all classes, IDs and colours. */
export function copyShownText(event: ClipboardEvent): void {
  const selection = getSelection();
  if (event.defaultPrevented || !event.clipboardData || !selection?.rangeCount || selection.isCollapsed) return;
  if (event.target instanceof Element && event.target.closest('input, textarea, [contenteditable="true"]')) return;
  const html = shownHtml(selection.getRangeAt(0));
  // The indentation of code consists of non-breaking spaces, which other programs can't read.
  const text = selection.toString().replaceAll('\u00a0', ' ');
  // The browser's text lacks the numbers and bullets of lists. A single item is copied without its marker, as in notes.
  const hasList = html.split('<li').length > 2;
  event.clipboardData.setData('text/plain', hasList ? pastedHtmlToMarkdown(text, html.replace(BOLD, '')) : text);
  event.clipboardData.setData('text/html', html);
  event.preventDefault();
}
