import { addMarker, listNumbers } from '../foundation/messageText/listNumbers';
import { type Payload, payloadOrEmpty } from '../server/chatAdapters/valueRules';

/* Reads fields of server data that no schema checks. Values of an unexpected type count as missing. */

export function asText(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

export const asObject = payloadOrEmpty;

export const asObjectList = (value: unknown): Payload[] => (Array.isArray(value) ? value.map(asObject) : []);

const BLOCKS = 'p, div, ul, ol, li, h1, h2, h3, h4, h5, h6, table, thead, tbody, tr, td, th, pre, blockquote';

const isBlank = (node: ChildNode | null): node is Text => node instanceof Text && !node.data.trim();

const lacksLineBreak = (node: ChildNode): boolean => !node.textContent?.endsWith('\n');

/**
 * Returns the text of an HTML string with its line breaks and the addresses of its links. Scripts in the string don't
 * run, and images aren't loaded.
 */
export function htmlToText(value: unknown): string {
  const { body } = new DOMParser().parseFromString(asText(value), 'text/html');
  // Without its address, a link such as "Agenda" would be lost, also for the guests when the organizer edits the text.
  for (const link of body.querySelectorAll('a')) {
    const [address, page = ''] = /^https?:\/\/(.+?)\/?$/i.exec(link.getAttribute('href') ?? '') ?? [];
    const text = link.textContent ?? '';
    // Link protection of mail programs replaces the address, but not the text, which is still the original address.
    if (address && !text.includes(page) && !/^\s*https?:/i.test(text)) link.append(` (${address})`);
  }
  for (const list of body.querySelectorAll('ul, ol')) {
    const numbers = listNumbers(list);
    for (const item of list.querySelectorAll(':scope > li')) {
      const number = numbers.get(item);
      addMarker(item, number ? `${number}. ` : '- ');
    }
  }
  // Removes the white space between paragraphs. It only formats the HTML, and would become an empty line.
  for (const { previousSibling, nextSibling } of body.querySelectorAll(BLOCKS)) {
    for (const node of [previousSibling, nextSibling]) if (isBlank(node)) node.remove();
  }
  for (const line of body.querySelectorAll('br')) line.replaceWith('\n');
  // Adds line breaks between paragraphs. Otherwise, the last word of one and the first word of the next would be
  // joined. Inner paragraphs come first, because a list then already ends with the line break of its last item.
  for (const block of [...body.querySelectorAll(BLOCKS)].reverse()) if (lacksLineBreak(block)) block.append('\n');
  for (const { previousSibling } of body.querySelectorAll(BLOCKS)) {
    if (previousSibling?.textContent && lacksLineBreak(previousSibling)) previousSibling.after('\n');
  }
  return (body.textContent ?? '').replace(/\n{3,}/g, '\n\n').trimEnd();
}
