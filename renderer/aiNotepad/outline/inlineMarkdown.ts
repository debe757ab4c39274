import type { TextRun } from './outlineLines';

const MARKS = /\*\*([^*]+)\*\*|__([^_]+)__|\*([^*\s][^*]*)\*|_([^_\s][^_]*)_|\[([^\]]+)\]\(([^)\s]+)\)/g;

/** Parses bold, italic and links in a line of Markdown. */
export function parseInlineMarkdown(text: string): TextRun[] {
  const runs: TextRun[] = [];
  let end = 0;
  for (const found of text.matchAll(MARKS)) {
    const [whole, stars, lines, star, line, label, link] = found;
    if (found.index > end) runs.push({ text: text.slice(end, found.index) });
    const bold = stars ?? lines;
    const italic = star ?? line;
    if (bold) runs.push({ text: bold, bold: true });
    else if (italic) runs.push({ text: italic, italic: true });
    else if (label && link) runs.push({ text: label, link });
    end = found.index + whole.length;
  }
  if (end < text.length) runs.push({ text: text.slice(end) });
  return runs.length > 0 ? runs : [{ text: '' }];
}

export const runsToMarkdown = (runs: readonly TextRun[]): string =>
  runs
    .map(({ text, bold, italic, link }) => {
      if (!text) return '';
      const linked = link ? `[${text}](${link})` : text;
      const slanted = italic ? `*${linked}*` : linked;
      return bold ? `**${slanted}**` : slanted;
    })
    .join('');
