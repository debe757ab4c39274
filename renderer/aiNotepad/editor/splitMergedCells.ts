/** Maximum number of added empty cells. A merged cell can claim to cover millions. */
const MOST_MADE = 5000;

/**
 * Replaces each merged table cell by a single cell and empty ones, because notes don't support merged cells. The empty
 * cells keep the following cells in the right columns.
 */
export function splitMergedCells(page: ParentNode): void {
  let made = 0;
  const coveredBy = (cell: HTMLTableCellElement) => {
    made += 1;
    return cell.ownerDocument.createElement(cell.tagName);
  };
  for (const table of page.querySelectorAll('table')) {
    /** Keyed by column: the merged cell above, and how many more rows it covers. */
    const above: ({ cell: HTMLTableCellElement; rows: number } | undefined)[] = [];
    for (const row of table.rows) {
      let column = 0;
      const fillFromAbove = (before: Element | null) => {
        for (let from = above[column]; from?.rows && made < MOST_MADE; from = above[column]) {
          from.rows -= 1;
          row.insertBefore(coveredBy(from.cell), before);
          column += 1;
        }
      };
      for (const cell of [...row.cells]) {
        fillFromAbove(cell);
        const { colSpan, rowSpan, nextSibling } = cell;
        for (let part = 0; part < colSpan && made < MOST_MADE; part++) {
          if (part > 0) row.insertBefore(coveredBy(cell), nextSibling);
          above[column + part] = { cell, rows: rowSpan - 1 };
        }
        column += colSpan;
      }
      fillFromAbove(null);
    }
  }
}
