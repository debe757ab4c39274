import { listNumbers } from '../../foundation/messageText/listNumbers';
import type { CopiedAnswer } from './AskAiMessage';
import { resolveSafeLink } from './resolveSafeLink';

export interface CopySource {
  title: string;
  href?: string;
  marker?: string;
}

const KEPT = new Set(
  (
    'p div span strong b em i s del u blockquote pre code ul ol li h1 h2 h3 h4 h5 h6 br hr ' +
    'table thead tbody tfoot tr th td dl dt dd'
  ).split(' '),
);
const DROPPED = '[aria-hidden="true"], [data-askai-copy-exclude], script, style, input, iframe, object';
/** Matches the checkbox of an item in a checklist, but not the checkboxes of forms. */
const BOX = '.task-list-item > input, .task-list-item > p > input';
const PARAGRAPHS = new Set('p div blockquote h1 h2 h3 h4 h5 h6 ul ol table dl dt dd'.split(' '));
const LISTS = 'ul, ol, table, thead, tbody, tfoot, tr';
const COUNTS = ['start', 'value', 'colspan', 'rowspan'];

const tagOf = (element: Element) => element.tagName.toLowerCase();

function link(href: string): HTMLAnchorElement {
  const anchor = document.createElement('a');
  anchor.setAttribute('href', href);
  return anchor;
}

/**
 * Returns a copy of a node without elements and attributes that could be harmful where the answer is pasted. Null when
 * the node itself must not be copied.
 */
function cleanCopy(node: Node, domain: string): Node | null {
  if (node.nodeType === Node.TEXT_NODE) {
    const text = node.nodeValue ?? '';
    // The Markdown library adds a line break to each <br>, which would become an empty line.
    return document.createTextNode(node.previousSibling?.nodeName === 'BR' ? text.replace(/^\n/, '') : text);
  }
  // Emails and messages don't keep the checkboxes of copied text.
  if (node instanceof HTMLInputElement && node.matches(BOX))
    return document.createTextNode(node.checked ? '[x]' : '[ ]');
  if (!(node instanceof Element) || node.matches(DROPPED)) return null;
  if (tagOf(node) === 'img') return document.createTextNode(node.getAttribute('alt') ?? '');
  const address = resolveSafeLink(node.getAttribute('href') ?? node.getAttribute('data-askai-copy-href') ?? '', domain);
  const isKept = KEPT.has(tagOf(node));
  const copy = address ? link(address) : isKept ? document.createElement(tagOf(node)) : new DocumentFragment();
  if (copy instanceof Element) {
    for (const name of COUNTS) {
      const count = node.getAttribute(name);
      if (count && /^\d+$/.test(count)) copy.setAttribute(name, count);
    }
  }
  // Notes recognise the items of checklists by these attributes.
  if (copy instanceof HTMLLIElement && node.matches('.task-list-item')) {
    copy.setAttribute('role', 'checkbox');
    copy.setAttribute('aria-checked', String(node.querySelector('input')?.checked === true));
  }
  // Without this, emails show no lines between the cells.
  if (copy instanceof HTMLTableElement) Object.assign(copy, { border: '1', cellSpacing: '0', cellPadding: '4' });
  appendCopies(copy, node, domain);
  return copy;
}

function appendCopies(target: Node, source: Node, domain: string): void {
  for (const child of source.childNodes) {
    const copy = cleanCopy(child, domain);
    if (copy) target.appendChild(copy);
  }
}

function markerOf(item: Element): string {
  const number = item.parentElement && listNumbers(item.parentElement).get(item);
  return number ? `${number}.` : '•';
}

/** Returns the part of an address that people write, for example "www.acme.example". */
const bareAddress = (address: string) => address.replace(/^(?:mailto:|https?:\/\/)|\/$/g, '');

const isList = ({ nodeName }: Node) => nodeName === 'UL' || nodeName === 'OL';

function plainText(node: Node): string {
  if (node.nodeType === Node.TEXT_NODE) {
    const text = node.nodeValue ?? '';
    if (node.nextSibling && isList(node.nextSibling)) return text.trimEnd();
    if (!node.parentElement?.matches(LISTS)) return text;
    // Here, text is either a table's caption or a line break between two items, which would add an empty line.
    return text.trim() && `${text.trim()}\n`;
  }
  const inner = () => [...node.childNodes].map(plainText).join('');
  if (!(node instanceof Element)) return inner();
  const tag = tagOf(node);
  if (tag === 'br' || tag === 'hr') return '\n';
  if (tag === 'pre') return `\n\n${node.textContent}\n\n`;
  if (tag === 'li') return `${markerOf(node)} ${inner().trim()}\n`;
  if (isList(node) && node.parentElement?.nodeName === 'LI') return `\n${inner().trim()}`.replaceAll('\n', '\n   ');
  if (tag === 'tr') return `${inner().replace(/\t$/, '')}\n`;
  if (tag === 'th' || tag === 'td') return `${inner()}\t`;
  if (PARAGRAPHS.has(tag)) return `\n\n${inner().trim()}\n\n`;
  const href = tag === 'a' ? node.getAttribute('href') : null;
  return href && bareAddress(inner().trim()) !== bareAddress(href) ? `${inner()} (${href})` : inner();
}

function sourceItem({ title, href, marker }: CopySource, domain: string): Element {
  const item = document.createElement('li');
  const address = href ? resolveSafeLink(href, domain) : null;
  const holder = address ? item.appendChild(link(address)) : item;
  holder.append([marker, title].filter(Boolean).join(' '));
  return item;
}

export function copyAnswerText(
  body: HTMLElement | null,
  fallback: string,
  sources: readonly CopySource[],
  sourcesLabel: string,
  domain: string,
): CopiedAnswer {
  const container = document.createElement('div');
  if (body) appendCopies(container, body, domain);
  if (!container.textContent?.trim()) container.appendChild(document.createElement('p')).append(fallback);
  if (sources.length > 0) {
    container.appendChild(document.createElement('h3')).append(sourcesLabel);
    container.appendChild(document.createElement('ul')).append(...sources.map((source) => sourceItem(source, domain)));
  }
  // Joins the parts of a caption, which would otherwise be on lines of their own.
  container.normalize();
  const text = [...container.childNodes].map(plainText).join('');
  return {
    html: container.innerHTML,
    text: text
      .replace(/\n{3,}/g, '\n\n')
      .replaceAll('\u00a0', ' ')
      .trim(),
  };
}
