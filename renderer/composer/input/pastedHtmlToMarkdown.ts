import { collapseSpaces } from '../../../common/collapseSpaces';
import { log } from '../../foundation/log/log';
import { withoutFormatting } from '../../foundation/messageText/markdownToPlainText';
import { type PastedBlock, pastedBlocks } from './pastedBlocks';

type Item = Extract<PastedBlock, { kind: 'item' }>;
type Bold = Extract<PastedBlock, { kind: 'bold' }>;

const LONGEST_HTML = 500_000;
/** If more than this share of a pasted text is bold, bold is its normal style and isn't marked. */
const MOST_BOLD = 0.6;

const GAP = String.raw`[ \t\u00a0]`;
const LIST_MARKER = new RegExp(
  String.raw`^${GAP}*(?:[^\p{L}\p{N}\s]{1,2}|o|\(?(?:\d{1,3}|[a-z]{1,2}|[ivxlcdm]{1,6})[.)])${GAP}+`,
  'iu',
);

const CHECKBOX = /^\[[ x]\] /i;

/** Matches the address that the plain text of a copied answer has behind a link. The HTML has it only as an attribute. */
const LINK_ADDRESS = / \((?:https?|mailto|tel):\S+\)/g;
/** Fails in such an address, and in the address of a Markdown link. Stars would break the link. */
const OUTSIDE_ADDRESS = String.raw`(?<!\((?:https?|mailto|tel):[^\s)]*)`;
const comparable = (text: string) => collapseSpaces(text.replace(LINK_ADDRESS, ''));

const isWordCharacter = (character = '') => /[\p{L}\p{N}]/u.test(character);

interface ListLine {
  item: Item;
  content: string;
}

/** Finds the line of the clipboard's plain text for each list item in its HTML. The result is keyed by line index. */
function matchItems(lines: readonly string[], items: readonly Item[]): Map<number, ListLine> {
  const matched = new Map<number, ListLine>();
  const forms = lines.map((line) => {
    const content = line.replace(LIST_MARKER, '').trim();
    return [line.trim(), content, content];
  });
  // The text of a copied message contains Markdown, which its HTML doesn't.
  const folded = forms.map(([line = '', content = '']) =>
    [line, content, withoutFormatting(content.replace(CHECKBOX, ''))].map(comparable),
  );
  let next = 0;
  for (const item of items) {
    const text = comparable(item.text);
    const index = folded.findIndex((all, place) => place >= next && all.includes(text));
    if (index < 0) continue;
    matched.set(index, { item, content: forms[index]?.[folded[index]?.indexOf(text) ?? 0] ?? item.text });
    next = index + 1;
  }
  return matched;
}

interface Level {
  /** In the copied HTML. Differs from the index of the level if items are copied without their parent item. */
  itemDepth: number;
  indent: number;
  contentIndent: number;
  ordered: boolean;
  count: number;
}

const blank = (line: string | undefined) => line !== undefined && line.trim() === '';

/**
 * Converts the lines that belong to list items to markdown lists. A line of text between two items of the same list is
 * indented, so that it continues the first one.
 */
function writeLists(lines: readonly string[], matched: ReadonlyMap<number, ListLine>): string {
  const written: string[] = [];
  const levels: Level[] = [];
  const setApart = () => {
    if (written.length > 0 && !blank(written.at(-1))) written.push('');
  };

  const writeItem = ({ item, content }: ListLine, line: string) => {
    // The text of a copied message is already Markdown, and needs no empty line before its lists.
    if (levels.length === 0 && !/^(?:-|1\.) /.test(line)) setApart();
    const depth = levels.filter(({ itemDepth }) => itemDepth < item.depth).length;
    levels.length = Math.min(levels.length, depth + 1);
    if (!levels[depth]) {
      const indent = levels[depth - 1]?.contentIndent ?? 0;
      levels[depth] = { itemDepth: item.depth, indent, contentIndent: indent + 2, ordered: item.ordered, count: 0 };
    }
    const level = levels[depth] as Level;
    level.itemDepth = item.depth;
    if (level.ordered !== item.ordered) Object.assign(level, { ordered: item.ordered, count: 0 });
    level.count = item.number ?? level.count + 1;
    const marker = level.ordered ? `${level.count}.` : '-';
    level.contentIndent = level.indent + marker.length + 1;
    written.push(`${' '.repeat(level.indent)}${marker} ${content}`);
  };

  const goesOnInItem = (index: number) => {
    const next = lines.findIndex((line, place) => place > index && !blank(line));
    return !blank(written.at(-1)) && matched.get(next)?.item.startsList === false;
  };

  for (const [index, line] of lines.entries()) {
    const item = matched.get(index);
    if (item) writeItem(item, line);
    else if (blank(line) || levels.length === 0) written.push(line);
    else if (goesOnInItem(index)) written.push(' '.repeat(levels.at(-1)?.contentIndent ?? 0) + line.trim());
    else {
      setApart();
      levels.length = 0;
      written.push(line);
    }
  }
  return written.join('\n');
}

const inkOf = (text: string) => text.replace(/\s/g, '').length;

/** Puts ** around bold passages, except where this would not be recognized as bold. */
function markBold(text: string, passages: readonly Bold[]): string {
  const bold = passages.reduce((sum, passage) => sum + inkOf(passage.text), 0);
  if (bold === 0 || bold > MOST_BOLD * inkOf(text)) return text;
  let marked = '';
  let rest = text;
  for (const { text: passage, repeats } of passages) {
    if (passage.includes('*')) continue;
    const words = passage.split(' ').map((word) => word.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`));
    const places = new RegExp(OUTSIDE_ADDRESS + words.join(`${GAP}+`), 'g');
    let found = places.exec(rest);
    for (let skipped = 0; found && skipped < repeats; skipped += 1) {
      const next = places.exec(rest);
      if (!next) break;
      found = next;
    }
    if (!found) continue;
    const [written] = found;
    const before = (marked + rest.slice(0, found.index)).at(-1);
    const after = rest[found.index + written.length];
    const isUnreadable =
      before === '*' ||
      after === '*' ||
      (isWordCharacter(before) && !isWordCharacter(written[0])) ||
      (isWordCharacter(after) && !isWordCharacter(written.at(-1)));
    marked += rest.slice(0, found.index) + (isUnreadable ? written : `**${written}**`);
    rest = rest.slice(found.index + written.length);
  }
  return marked + rest;
}

/** Returns the text to paste: the clipboard's plain text, with the lists and bold passages of its HTML as markdown. */
export function pastedHtmlToMarkdown(plainText: string, html: string): string {
  if (!html || !plainText.trim() || html.length > LONGEST_HTML || typeof DOMParser === 'undefined') return plainText;
  try {
    const blocks = pastedBlocks(html);
    if (blocks.length === 0) return plainText;
    const text = plainText.replace(/\r\n?/g, '\n');
    const lines = text.split('\n');
    const matched = matchItems(
      lines,
      blocks.filter((block) => block.kind === 'item'),
    );
    const listed = matched.size > 0 ? writeLists(lines, matched) : text;
    const bold = blocks.filter((block) => block.kind === 'bold');
    const marked = markBold(listed, bold);
    return marked !== listed || matched.size > 0 ? marked : plainText;
  } catch (failure) {
    log.error('[RichTextInput pastedHtmlToMarkdown] ', (failure as Error)?.message);
    return plainText;
  }
}
