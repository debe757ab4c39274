const BLOCKS = ['p', 'div', 'h1', 'h2', 'h3', 'h4', 'ul', 'ol'];
const LINE_BREAK = ['br', ...BLOCKS.map((tag) => `${tag} + *`)].join();

const hasContent = (part: ParentNode & Node): boolean =>
  Boolean(part.textContent?.trim()) || part.querySelector('img') !== null;

/** True for a table that contains other tables, or several lines in the cells of a single column. */
function isLayout(table: HTMLTableElement): boolean {
  const hasLines = (row: HTMLTableRowElement) => hasContent(row) && row.querySelector(LINE_BREAK) !== null;
  const rows = [...table.rows];
  return table.querySelector('table') !== null || (rows.every(({ cells }) => cells.length <= 1) && rows.some(hasLines));
}

/** Matches the lines of a note, which keep two tables apart even if they are empty. */
const LINE = 'br, p, h1, h2, h3, li, blockquote, pre';

function isRightBelow(above: HTMLTableElement, table: HTMLTableElement): boolean {
  const gap = table.ownerDocument.createRange();
  gap.setStartAfter(above);
  gap.setEndBefore(table);
  const between = gap.cloneContents();
  return !table.caption && !hasContent(between) && !between.querySelector(LINE);
}

/**
 * Replaces tables that only arrange a page, as in most e-mails, by their content. Otherwise, the whole e-mail would
 * become a single line, because a table cell of a note has only one. Tables that follow each other directly, such as
 * the head and the body of a large list, become one table.
 */
export function simplifyTables(page: Document): void {
  let above: HTMLTableElement | null = null;
  for (const table of page.querySelectorAll('table')) {
    if (isLayout(table)) {
      const parts = [table.caption ?? [], ...[...table.rows].map((row) => [...row.cells])].flat().filter(hasContent);
      const blocks = parts.map(({ childNodes }) => {
        const block = page.createElement('div');
        block.append(...childNodes);
        return block;
      });
      table.replaceWith(...blocks);
    } else if (above && isRightBelow(above, table)) {
      above.append(...table.rows);
      table.remove();
    } else above = table;
  }
}
