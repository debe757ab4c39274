import { collapseSpaces } from '../../../common/collapseSpaces';
/** A list item or bold passage in pasted HTML. The clipboard's plain text doesn't contain this formatting. */
export type PastedBlock =
  | { kind: 'item'; text: string; depth: number; ordered: boolean; number: number | null; startsList: boolean }
  /** `repeats` counts the same words in normal weight between the last bold passage and this one. */
  | { kind: 'bold'; text: string; repeats: number };

const IGNORED_TAGS = new Set('SCRIPT STYLE HEAD TITLE META TEMPLATE NOSCRIPT SVG PRE CODE TABLE'.split(' '));
const BLOCK_TAGS = new Set('P DIV LI UL OL H1 H2 H3 H4 H5 H6 BLOCKQUOTE SECTION ARTICLE TABLE PRE'.split(' '));
/** Finds list items in HTML from Word. They are paragraphs with this style. */
const WORD_ITEM = /mso-list\s*:[^;]*\bl\d+\s+level(\d+)/i;
const WORD_MARKER = /mso-list\s*:\s*ignore/i;
const CODE_FONT = /font-family\s*:[^;]*(monospace|menlo|monaco|consolas|courier)/i;
const FONT_WEIGHT = /font-weight\s*:\s*([a-z]+|\d+)/i;

const styleOf = (element: Element) => element.getAttribute('style') ?? '';
const tagOf = (element: Element) => element.tagName.toUpperCase();
const isList = (element: Element) => tagOf(element) === 'UL' || tagOf(element) === 'OL';
function isIgnored(element: Element): boolean {
  const style = styleOf(element);
  return IGNORED_TAGS.has(tagOf(element)) || WORD_MARKER.test(style) || CODE_FONT.test(style);
}

function isBold(element: Element): boolean {
  if (/^H[1-6]$/.test(tagOf(element))) return true;
  const weight = FONT_WEIGHT.exec(styleOf(element))?.[1]?.toLowerCase();
  if (weight) return weight === 'bold' || weight === 'bolder' || Number(weight) >= 600;
  return tagOf(element) === 'B' || tagOf(element) === 'STRONG';
}

/** True for code within a line. It is part of a list item's text, but a code block isn't. */
const isInlineCode = (element: Element) =>
  !BLOCK_TAGS.has(tagOf(element)) && (tagOf(element) === 'CODE' || CODE_FONT.test(styleOf(element)));

/** Returns the first line of an element's text, without nested lists. */
function readOwnText(element: Element): string {
  let text = '';
  const read = (parent: Node): boolean => {
    for (const node of parent.childNodes) {
      if (node.nodeType === Node.TEXT_NODE) text += node.nodeValue;
      if (!(node instanceof Element) || (isIgnored(node) && !isInlineCode(node))) continue;
      const hasText = text.trim() !== '';
      const isBlock = BLOCK_TAGS.has(tagOf(node));
      if (hasText && (isBlock || tagOf(node) === 'BR')) return true;
      if (isList(node)) continue;
      if (tagOf(node) === 'BR') text += ' ';
      else if (read(node) || (isBlock && text.trim() !== '')) return true;
    }
    return false;
  };
  read(element);
  return collapseSpaces(text);
}

function readWordItem(element: Element, level: number): PastedBlock {
  const marker = [...element.querySelectorAll('[style]')].find((each) => WORD_MARKER.test(styleOf(each)));
  const written = collapseSpaces(marker?.textContent ?? '');
  const digits = /^\(?(\d{1,3})[.)]/.exec(written)?.[1];
  return {
    kind: 'item',
    text: readOwnText(element),
    depth: Math.max(0, level - 1),
    ordered: Boolean(digits) || /^\(?[a-z]{1,4}[.)]/i.test(written),
    number: digits ? Number(digits) : null,
    // Word doesn't store where a list begins, but a heading such as "For Ben:" above an item shows it.
    startsList: /[:：]\s*$/.test(element.previousElementSibling?.textContent ?? ''),
  };
}

const wholeNumber = (text: string | null) => (/^\s*-?\d+\s*$/.test(text ?? '') ? Number(text) : null);

/** `place` is the index of the item in its list, starting at 0. */
function readListItem(element: Element, depth: number, place: number): PastedBlock {
  const list = element.parentElement;
  const ordered = list !== null && tagOf(list) === 'OL';
  let number: number | null = null;
  if (ordered) {
    const own = wholeNumber(element.getAttribute('value'));
    number = own && own > 0 ? own : (wholeNumber(list.getAttribute('start')) ?? 1) + place;
  }
  const startsList = depth === 1 && place === 0;
  // Word on the web has the level of a sub-item only as an attribute.
  const level = wholeNumber(element.getAttribute('data-aria-level')) ?? depth;
  return { kind: 'item', text: readOwnText(element), depth: Math.max(0, level - 1), ordered, number, startsList };
}

/** Returns the list items and bold passages of pasted HTML in their order. */
export function pastedBlocks(html: string): PastedBlock[] {
  const blocks: PastedBlock[] = [];
  const page = new DOMParser().parseFromString(html, 'text/html');
  const sinceBold = page.createRange();
  sinceBold.setStart(page.body, 0);
  const walk = (parent: Element, depth: number): void => {
    let items = 0;
    for (const element of parent.children) {
      const place = items;
      if (tagOf(element) === 'LI') items += 1;
      if (isIgnored(element)) continue;
      const level = WORD_ITEM.exec(styleOf(element))?.[1];
      if (level || tagOf(element) === 'LI') {
        const item = level ? readWordItem(element, Number(level)) : readListItem(element, depth, place);
        if (item.text) blocks.push(item);
      } else if (isBold(element) && !element.querySelector(`br,${[...BLOCK_TAGS].join(',')}`)) {
        const text = collapseSpaces(element.textContent ?? '');
        if (!/[\p{L}\p{N}]/u.test(text)) continue;
        sinceBold.setEndBefore(element);
        blocks.push({ kind: 'bold', text, repeats: collapseSpaces(sinceBold.toString()).split(text).length - 1 });
        sinceBold.setStartAfter(element);
        continue;
      }
      walk(element, isList(element) ? depth + 1 : depth);
    }
  };
  walk(page.body, 0);
  return blocks;
}
