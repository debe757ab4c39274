import type Quill from 'quill/core';
import { Delta } from 'quill/core';
import { type TableCell, type TableContainer, tableId } from 'quill/formats/table';
import type { Line } from './linesWithPaste';

/** More cells would block the page for seconds. */
const MOST_CELLS = 1000;

/**
 * Returns the change that puts pasted table cells into the empty cells of a table, beginning with `first`. Adds missing
 * rows and columns. `end` is the end of the last pasted cell. Null when one of these cells isn't empty, or when other
 * text is pasted too.
 */
export function fillCells(
  quill: Quill,
  first: TableCell,
  lines: readonly Line[],
): { change: Delta; end: number } | null {
  if (lines.length > MOST_CELLS) return null;
  const pasted = new Map<unknown, Delta[]>();
  for (const { words, attributes } of lines) {
    if (!attributes.table) return null;
    pasted.set(attributes.table, [...(pasted.get(attributes.table) ?? []), words]);
  }
  const [top, left] = [first.rowOffset(), first.cellOffset()];
  const filled = [...new Array<Delta[]>(top).fill([]), ...pasted.values()];
  const table = first.table() as TableContainer;
  const rows = table.rows();
  const columns = Math.max(first.row().children.length, ...filled.map((row) => left + row.length));

  let [change, end] = [new Delta().retain(quill.getIndex(table)), 0];
  for (let y = 0; y < Math.max(rows.length, filled.length); y += 1) {
    const cells: TableCell[] = rows[y]?.children.map((cell: TableCell) => cell) ?? [];
    const id = cells[0]?.formats().table ?? tableId();
    for (let x = 0; x < columns; x += 1) {
      const [cell, words] = [cells[x], filled[y]?.[x - left]];
      if (words && cell && cell.length() > 1) return null;
      if (words) {
        change = change.concat(words);
        end = change.length();
      }
      if (cell) change.retain(cell.length());
      else change.insert('\n', { table: id });
    }
  }
  return { change, end };
}
