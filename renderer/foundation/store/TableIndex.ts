import type { Table } from './Table';

type Value = string | number | null | undefined;

/**
 * Maps a value of the rows, such as their room, to the IDs of the rows with that value. The IDs are in the order in
 * which they were added.
 */
export type TableIndex = Table<readonly string[]>;

/**
 * Updates the index when a row's value changes from `from` to `to`. Null means that the row doesn't exist or has no
 * value.
 */
export function moveInIndex(index: TableIndex, id: string, from: Value, to: Value): TableIndex {
  if (from === to) return index;
  let moved = index;
  if (from != null) {
    const others = (moved.get(from) ?? []).filter((other) => other !== id);
    moved = others.length > 0 ? moved.with(from, others) : moved.without(from);
  }
  return to == null ? moved : moved.with(to, [...(moved.get(to) ?? []), id]);
}
