import { collapseSpaces } from '../../../common/collapseSpaces';

const CELL_WITH_PARAGRAPH = /<t[dh]\b[^>]*>\s*<(?:p|div)\b/i;

/**
 * Puts the cells of each table row on one line again, with tabs between them. Browsers write them below each other if
 * they contain paragraphs, as in emails.
 */
export function joinCells(text: string, html: string): string {
  if (!CELL_WITH_PARAGRAPH.test(html)) return text;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  return [...body.querySelectorAll('tr')].reduce((joined, { cells }) => {
    const words = [...cells].map((cell) => collapseSpaces(cell.textContent ?? ''));
    const filled = words.filter(Boolean).map((word) => word.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`));
    return filled.length > 1
      ? joined.replace(new RegExp(filled.join(String.raw`\s*\n\s*`)), () => words.join('\t'))
      : joined;
  }, text);
}
