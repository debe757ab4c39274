const LINE_BREAK = '<br>';
const TOGETHER = 50;
const OPENING = '<span data-lines="">';
export const GROUP = '[data-lines]';

/**
 * Groups the lines of a long text. Otherwise, deleting 2,000 lines would block the window for half a minute, because
 * Chromium checks all neighbors of each line.
 */
export function groupLines(html: string): string {
  const lines = html.split(LINE_BREAK);
  if (lines.length <= TOGETHER || html.includes(OPENING)) return html;
  const groups: string[] = [];
  while (lines.length > TOGETHER) groups.push(`${lines.splice(0, TOGETHER).join(LINE_BREAK)}${LINE_BREAK}`);
  return [...groups, lines.join(LINE_BREAK)].map((group) => `${OPENING}${group}</span>`).join('');
}
