import { type Payload, payloadOrEmpty } from '../server/chatAdapters/valueRules';

/* Reads fields that no schema contains. Values of an unexpected type count as missing. */

export function asText(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

export const asObject = payloadOrEmpty;

export const asObjectList = (value: unknown): Payload[] => (Array.isArray(value) ? value.map(asObject) : []);

const BLOCKS = 'p, div, li, h1, h2, h3, h4, h5, h6, tr, pre, blockquote';

const isWordsBefore = (node: ChildNode | null): boolean =>
  Boolean(node?.textContent?.trim()) && !(node instanceof Element && node.matches(BLOCKS));

/** Returns the text of an HTML string with its line breaks. No script runs, and nothing is loaded. */
export function htmlToText(value: unknown): string {
  const { body } = new DOMParser().parseFromString(asText(value), 'text/html');
  for (const line of body.querySelectorAll('br')) line.replaceWith('\n');
  // Otherwise the last word of a paragraph and the first of the next would become one.
  for (const block of body.querySelectorAll(BLOCKS)) {
    if (isWordsBefore(block.previousSibling)) block.before('\n');
    block.append('\n');
  }
  return (body.textContent ?? '').replace(/\n{3,}/g, '\n\n').trimEnd();
}
