import type { Table } from './Table';

type Value = string | number | null | undefined;

/** The ids of a table's rows by something that the rows hold. Rows that share it stand in the order they came. */
export type TableIndex = Table<readonly string[]>;

/** Keeps the index true to a row that held `from` and holds `to` now; null stands for a row that is not there. */
export function moveInIndex(index: TableIndex, id: string, from: Value, to: Value): TableIndex {
  if (from === to) return index;
  let moved = index;
  if (from != null) {
    const others = (moved.get(from) ?? []).filter((other) => other !== id);
    moved = others.length > 0 ? moved.with(from, others) : moved.without(from);
  }
  return to == null ? moved : moved.with(to, [...(moved.get(to) ?? []), id]);
}
