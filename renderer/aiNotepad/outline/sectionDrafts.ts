import { parseInlineMarkdown, runsToMarkdown } from './inlineMarkdown';
import { lineText, newLineId, type OutlineLine } from './outlineLines';

/** A list with a heading, for example "Risks" in the key insights. */
interface SectionGroup {
  key: string;
  label: string;
  items: readonly string[];
}

/** A summary is a Markdown text. Other sections are lists, each with a heading. */
export type SectionContent = string | readonly SectionGroup[];

const OTHER_KEY = 'notes';

/** Matches a row of a table and a line of a quote. Joined into one line, the rows would no longer be a table. */
const ROW = /^[|>]/;
const isRow = (line: OutlineLine | undefined) => line?.kind === 'paragraph' && ROW.test(lineText(line));

const lineOf = (line: Pick<OutlineLine, 'kind' | 'runs'> & Partial<OutlineLine>): OutlineLine => ({
  id: newLineId(),
  depth: 0,
  source: 'ai',
  ...line,
});

function linesOfMarkdown(text: string): OutlineLine[] {
  const lines: OutlineLine[] = [];
  let paragraph: string[] = [];
  const endParagraph = () => {
    if (paragraph.length > 0) lines.push(lineOf({ kind: 'paragraph', runs: parseInlineMarkdown(paragraph.join(' ')) }));
    paragraph = [];
  };
  const texts = text.replace(/\r\n?/g, '\n').split('\n');
  for (const [place, line] of texts.entries()) {
    const [, signs = '', title] = /^(#{1,6})\s+(.+)$/.exec(line.trim()) ?? [];
    const [, indent = '', item] = /^(\s*)(?:[-*+]|\d+[.)])\s+(.+)$/.exec(line) ?? [];
    if (title) {
      endParagraph();
      const level = Math.min(signs.length, 3) as 1 | 2 | 3;
      lines.push(lineOf({ kind: 'heading', level, runs: parseInlineMarkdown(title.trim()) }));
    } else if (item) {
      endParagraph();
      lines.push(lineOf({ kind: 'bullet', depth: indent.length >= 2 ? 1 : 0, runs: parseInlineMarkdown(item.trim()) }));
    } else if (line.trim()) {
      if (ROW.test(line.trim())) endParagraph();
      // The empty line between two tables or quotes is also shown in the editor. Otherwise, they would become one.
      if (ROW.test(line.trim()) && !texts[place - 1]?.trim() && isRow(lines.at(-1)))
        lines.push(lineOf({ kind: 'paragraph', runs: [] }));
      paragraph.push(line.trim());
    } else endParagraph();
  }
  endParagraph();
  return lines;
}

export const sectionLinesFromContent = (content: SectionContent): OutlineLine[] =>
  typeof content === 'string'
    ? linesOfMarkdown(content)
    : content.flatMap(({ label, items }) => [
        lineOf({ kind: 'heading', level: 3, runs: [{ text: label }] }),
        ...items.map((text) => lineOf({ kind: 'bullet', runs: [{ text }] })),
      ]);

export const sectionDraftFromContent = (content: SectionContent): string =>
  typeof content === 'string'
    ? content
    : JSON.stringify(Object.fromEntries(content.map(({ key, items }) => [key, items])));

/**
 * Converts a stored draft to lines for the editor. Only a key is stored for a heading that the user has added, so
 * `next_steps` becomes "next steps" again.
 */
export function sectionLinesFromDraft(draft: string, groups: readonly SectionGroup[] | null): OutlineLine[] {
  if (!groups) return linesOfMarkdown(draft);
  const labels = new Map(groups.map(({ key, label }) => [key, label]));
  const lists = Object.entries(JSON.parse(draft) as Record<string, string[]>);
  return sectionLinesFromContent(
    lists.map(([key, items]) => ({ key, items, label: labels.get(key) ?? key.replaceAll('_', ' ') })),
  );
}

const sectionKeySlug = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, '_')
    .replace(/^_+|_+$/g, '') || OTHER_KEY;

/**
 * Returns an edited section as JSON, with a list of texts for each heading. The list is empty if there are no lines
 * below the heading.
 */
export function groupsDraftFromLines(lines: readonly OutlineLine[], groups: readonly SectionGroup[]): string {
  const items = new Map<string, string[]>(groups.map(({ key }) => [key, []]));
  const keys = new Map(groups.map(({ key, label }) => [label.trim().toLowerCase(), key]));
  let current = groups[0]?.key;
  for (const line of lines) {
    const text = lineText(line).trim();
    if (!text) continue;
    if (line.kind === 'heading') current = keys.get(text.toLowerCase()) ?? sectionKeySlug(text);
    else current ??= OTHER_KEY;
    const list = items.get(current) ?? [];
    items.set(current, line.kind === 'heading' ? list : [...list, text]);
  }
  return JSON.stringify(Object.fromEntries(items));
}

export function summaryMarkdownFromLines(lines: readonly OutlineLine[]): string {
  const written: string[] = [];
  const leaveSpace = () => {
    if (written.length > 0 && written.at(-1) !== '') written.push('');
  };
  let last: OutlineLine['kind'] | null = null;
  for (const [place, line] of lines.entries()) {
    const { kind, level = 2, depth, runs } = line;
    const text = runsToMarkdown(runs).trim();
    if (!text) continue;
    if (isRow(line) && isRow(lines[place - 1])) written.pop();
    else if (kind !== 'bullet' || (last && last !== 'bullet')) leaveSpace();
    if (kind === 'heading') written.push(`${'#'.repeat(level)} ${text}`, '');
    else if (kind === 'bullet') written.push(`${depth === 1 ? '  ' : ''}- ${text}`);
    else written.push(text, '');
    last = kind;
  }
  return written
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}
