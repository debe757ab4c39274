import type { TextRun } from './outlineLines';

// Underscores count only around whole words. Otherwise `meeting_notes_final.pdf` would lose its underscores. A sign after
// a space doesn't end bold or italic text. Otherwise, italics inside bold text would be taken apart.
const MARKS =
  /\*{3}([^*\s][^*]*)(?<!\s)\*{3}|\*\*([^*\s][^*]*)(?<!\s)\*\*|(?<![^\s(])__([^_]+)__(?![\p{L}\p{N}_])|\*([^*\s][^*]*)(?<!\s)\*|(?<![^\s(])_([^_\s][^_]*)_(?![\p{L}\p{N}_])|\[([^\]]+)\]\(([^)\s]+)\)/gu;

/** Parses bold, italic and links in a line of Markdown. */
export function parseInlineMarkdown(text: string): TextRun[] {
  const runs: TextRun[] = [];
  let end = 0;
  for (const found of text.matchAll(MARKS)) {
    const [whole, both, stars, lines, star, line, label, link] = found;
    if (found.index > end) runs.push({ text: text.slice(end, found.index) });
    const bold = stars ?? lines;
    const italic = star ?? line;
    if (both) runs.push({ text: both, bold: true, italic: true });
    else if (bold) runs.push({ text: bold, bold: true });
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
      const inner = text.trim();
      if (!inner) return text;
      const linked = link ? `[${inner}](${link})` : inner;
      const slanted = italic ? `*${linked}*` : linked;
      // Spaces go outside the signs, because Markdown shows `**word **next` with its asterisks.
      return text.replace(inner, () => (bold ? `**${slanted}**` : slanted));
    })
    .join('');
