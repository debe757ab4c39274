import { listNumbers } from '../../foundation/messageText/listNumbers';
import { hasMarkdownSyntax } from '../../foundation/messageText/messageClassifier';

/** Joins texts so that there is exactly one empty line between two paragraphs. */
function joinPieces(pieces: readonly string[]): string {
  return pieces.reduce((text, piece) => {
    if (!text.endsWith('\n') || !piece.startsWith('\n')) return text + piece;
    return `${text.replace(/(?<!\n)\n+$/, '')}\n\n${piece.replace(/^\n+/, '')}`;
  }, '');
}

const childrenOf = (node: Node): string => joinPieces([...node.childNodes].map(htmlToMarkdown));

const block = (text: string) => `\n\n${text}\n\n`;

/** Returns a row of backticks that is longer than any in the text, so that it can enclose the text as code. */
function fenceFor(text: string, least: number): string {
  const longest = Math.max(0, ...(text.match(/`+/g) ?? []).map((run) => run.length));
  return '`'.repeat(Math.max(least, longest + 1));
}

function toCode(element: Element): string {
  const text = element.textContent ?? '';
  const fence = fenceFor(text, 1);
  return `${fence} ${text} ${fence}`;
}

function toCodeBlock(element: Element): string {
  const text = element.textContent?.replace(/\n$/, '') ?? '';
  const fence = fenceFor(text, 3);
  return block(`${fence}\n${text}\n${fence}`);
}

function toLink(element: Element): string {
  const href = element.getAttribute('href') ?? '';
  const text = childrenOf(element);
  return /^(?:https?:\/\/|mailto:)/i.test(href) ? `[${text}](<${href.replaceAll('>', '%3E')}>)` : text;
}

function toList(element: Element): string {
  const numbers = listNumbers(element);
  const lines = [...element.children].map((item) => {
    const number = numbers.get(item);
    const mark = number ? `${number}. ` : '- ';
    // Lines with a smaller indentation than the item's text would not belong to the item.
    const indentation = ' '.repeat(mark.length);
    const text = htmlToMarkdown(item).trim().replaceAll('\n', `\n${indentation}`);
    // Without the backslashes, the message shows a checkbox.
    return mark + text.replace(/^\\\[([ x])\\\]/, '[$1]');
  });
  return block(lines.join('\n'));
}

function toTable(element: Element): string {
  const rows = [...element.querySelectorAll('tr')].map((row) =>
    [...row.children].map((cell) => htmlToMarkdown(cell).trim().replace(/\n+/g, ' ').replaceAll('|', '\\|')),
  );
  const [head] = rows;
  if (!head) return '';
  const line = (cells: readonly string[]) => `| ${cells.join(' | ')} |`;
  return block([head, head.map(() => '---'), ...rows.slice(1)].map(line).join('\n'));
}

const heading = (level: number) => (element: Element) => block(`${'#'.repeat(level)} ${childrenOf(element)}`);
const between = (mark: string) => (element: Element) => mark + childrenOf(element) + mark;
const toBlock = (element: Element) => block(childrenOf(element));

const writers: Readonly<Record<string, (element: Element) => string>> = {
  BR: () => '\n',
  HR: () => block('---'),
  PRE: toCodeBlock,
  CODE: toCode,
  A: toLink,
  STRONG: between('**'),
  B: between('**'),
  EM: between('*'),
  I: between('*'),
  DEL: between('~~'),
  S: between('~~'),
  H1: heading(1),
  H2: heading(2),
  H3: heading(3),
  H4: heading(4),
  H5: heading(5),
  H6: heading(6),
  BLOCKQUOTE: (element) => block(childrenOf(element).trim().replace(/^/gm, '> ')),
  UL: toList,
  OL: toList,
  TABLE: toTable,
  P: toBlock,
  DIV: toBlock,
  DL: toBlock,
  DT: toBlock,
  DD: toBlock,
};

/** Converts the HTML of a copied answer to the Markdown of a chat message. */
export function htmlToMarkdown(node: Node): string {
  if (node.nodeType === Node.TEXT_NODE) return (node.textContent ?? '').replace(/[\\`*_[\]<>#~]/g, '\\$&');
  if (!(node instanceof Element)) return '';
  return (writers[node.nodeName] ?? childrenOf)(node);
}

/**
 * Converts a copied answer to a chat message. An answer without formatting stays plain text. In such a message, the
 * backslash in "C\#" would be visible.
 */
export function answerToMessage({ text, html }: { text: string; html: string }): string {
  // DOMParser runs no scripts and loads no images.
  const markdown = htmlToMarkdown(new DOMParser().parseFromString(html, 'text/html').body).trim();
  return hasMarkdownSyntax(markdown) ? markdown : text;
}
