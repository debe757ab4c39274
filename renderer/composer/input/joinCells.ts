import { collapseSpaces } from '../../../common/collapseSpaces';

const CELL_WITH_PARAGRAPH = /<t[dh]\b[^>]*>\s*<(?:p|div)\b/i;

/**
 * Puts the cells of each table row on one line again, with tabs between them. Browsers write them below each other if
 * they contain paragraphs, as in emails.
 */
export function joinCells(text: string, html: string): string {
  if (!CELL_WITH_PARAGRAPH.test(html)) return text;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  // Every second part is the gap between two lines.
  const parts = text.split(/(\n\s*)/);
  const lines = parts.map(collapseSpaces);
  let next = 0;
  for (const { cells } of body.querySelectorAll('tr')) {
    const words = [...cells].map((cell) => collapseSpaces(cell.textContent ?? ''));
    const filled = words.filter(Boolean);
    const [first = ''] = filled;
    let start = filled.length > 1 ? lines.indexOf(first, next) : -1;
    while (start >= 0 && filled.some((word, place) => lines[start + 2 * place] !== word))
      start = lines.indexOf(first, start + 1);
    if (start < 0) continue;
    next = start + 2 * filled.length;
    parts.fill('', start, next - 1)[start] = words.join('\t');
  }
  return parts.join('');
}
