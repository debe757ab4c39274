const LINE_BREAK = '<br>';
const TOGETHER = 50;
const OPENING = '<span data-lines="">';
/** Finds a group on the page. */
export const GROUP = '[data-lines]';

/**
 * Puts the lines of a long text into groups. The engine deletes line by line, and at each looks anew at all that stand
 * beside it: 2,000 in one row would block the window for half a minute.
 */
export function groupLines(html: string): string {
  const lines = html.split(LINE_BREAK);
  if (lines.length <= TOGETHER || html.includes(OPENING)) return html;
  const groups: string[] = [];
  while (lines.length > TOGETHER) groups.push(`${lines.splice(0, TOGETHER).join(LINE_BREAK)}${LINE_BREAK}`);
  return [...groups, lines.join(LINE_BREAK)].map((group) => `${OPENING}${group}</span>`).join('');
}
