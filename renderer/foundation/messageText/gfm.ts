import type { Options } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { asterisks } from './asterisks';
import { LINK_PATTERN } from './linkPattern';

interface TreeNode {
  type: string;
  value?: string;
  url?: string;
  align?: unknown[];
  ordered?: boolean | null;
  position?: { start: { offset?: number; column: number } };
  data?: object;
  children?: TreeNode[];
}

/**
 * If the tables of a text would have more cells than this, short rows aren't filled with empty cells up to the width of
 * the header. Otherwise, even a short text could create enough cells to freeze the window.
 */
const MOST_CELLS = 10_000;

/**
 * Prevents short table rows from being filled up with empty cells, once the tables of the text would have more than
 * `MOST_CELLS` cells.
 */
function endRows(text: TreeNode): void {
  let cells = 0;
  const visit = (node: TreeNode): void => {
    const { align, children = [] } = node;
    const more = (align?.length ?? 0) * children.length;
    if (!align) children.forEach(visit);
    else if (cells + more > MOST_CELLS) delete node.align;
    else cells += more;
  };
  visit(text);
}

/**
 * Removes characters such as a closing quotation mark from the end of a link. The markdown library would make them part
 * of the URL.
 */
function trimAddress(link: TreeNode): TreeNode[] {
  const { url = '', children: [label] = [] } = link;
  const written = label?.value ?? '';
  const [address = ''] = url.endsWith(written) ? (written.match(LINK_PATTERN) ?? []) : [];
  const rest = written.startsWith(address) ? written.slice(address.length) : '';
  if (!address || !rest) return [link];
  const trimmed = { ...link, url: url.slice(0, -rest.length), children: [{ type: 'text', value: address }] };
  return [trimmed, { type: 'text', value: rest }];
}

function trimAddresses(node: TreeNode): void {
  node.children?.forEach(trimAddresses);
  node.children &&= node.children.flatMap((child) => (child.type === 'link' ? trimAddress(child) : [child]));
}

/**
 * Keeps the numbers of a list as they were written. Markdown would turn "24. December" and "3. January" into 24 and 25.
 * If all items begin with "1.", they are still counted.
 */
function keepNumbers(node: TreeNode, file: { value: unknown }): void {
  let before: number | null = null;
  let isCounted = true;
  for (const child of node.children ?? []) {
    keepNumbers(child, file);
    if (!node.ordered) continue;
    const number = Number.parseInt(String(file.value).slice(child.position?.start.offset), 10);
    isCounted &&= before === null || number === before + 1 || (number === 1 && before === 1);
    if (!isCounted) child.data = { hProperties: { value: number } };
    before = number;
  }
}

const LINE_BREAK: TreeNode = { type: 'break' };

/** Returns the lines of a text with line breaks between them. `column` is the first column of their paragraph. */
function withBreaks({ value = '', position }: TreeNode, source: string, column: number): TreeNode[] {
  const [first, ...lines] = value.split('\n');
  let end = position?.start.offset ?? source.length;
  const below = lines.flatMap((line) => {
    end = source.indexOf('\n', end) + 1;
    // A single space can be a mistake, for example below "1. " in an answer.
    const spaces = source.slice(end).search(/[^ ]/) + 1 - column;
    return [LINE_BREAK, { type: 'text', value: (spaces > 1 ? '\u00a0'.repeat(spaces) : '') + line }];
  });
  return [{ type: 'text', value: first }, ...below].filter(({ value: words }) => words !== '');
}

/**
 * Keeps the line breaks of a text and the indentation of its lines, for example in code. Markdown would turn them into
 * spaces. "<br>" is a line break too, because assistants write it in table cells.
 */
function breakLines(node: TreeNode, file: { value: unknown }, column = 1): void {
  const own = node.type === 'paragraph' ? (node.position?.start.column ?? 1) : column;
  for (const child of node.children ?? []) breakLines(child, file, own);
  node.children &&= node.children.flatMap((child) => {
    if (child.type === 'html' && /^<br ?\/?>$/i.test(child.value ?? '')) return [LINE_BREAK];
    return child.type === 'text' ? withBreaks(child, String(file.value), own) : [child];
  });
}

/** Prevents a line of dashes from turning the paragraph above it into a heading. The line separates two paragraphs. */
function plainDashes(this: { data: () => object }): void {
  const data = this.data() as { micromarkExtensions?: object[] };
  data.micromarkExtensions?.push({ disable: { null: ['setextUnderline'] } });
}

/**
 * Adds tables, task lists, strikethrough, plain web addresses and line breaks to Markdown. Used for all texts that are
 * rendered from Markdown.
 */
export const gfm: NonNullable<Options['remarkPlugins']>[number] = {
  // A single tilde is no strikethrough, because of texts such as "9~10 and 14~15".
  plugins: [
    [remarkGfm, { singleTilde: false }],
    () => endRows,
    () => trimAddresses,
    () => keepNumbers,
    () => breakLines,
    asterisks,
    plainDashes,
  ],
};
