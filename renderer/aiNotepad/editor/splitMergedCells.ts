/** So many are made at most: a table may claim to have any number. */
const MOST_MADE = 5000;

/** Notes know no merged cells: without those that one covers, what follows it would stand under another heading. */
export function splitMergedCells(page: ParentNode): void {
  let made = 0;
  const coveredBy = (cell: HTMLTableCellElement) => {
    made += 1;
    return cell.ownerDocument.createElement(cell.tagName);
  };
  for (const table of page.querySelectorAll('table')) {
    /** By column: the cell that reaches down into the next rows, and into how many. */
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
