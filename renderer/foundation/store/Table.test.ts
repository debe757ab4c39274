/*
 * Compares `Table` with a plain `Map` over many random changes, then checks keys with equal hashes
 * and the comparison of two tables.
 */
import { expect, it } from 'vitest';
import { Table } from './Table';

it('a table behaves like a Map, and a change does not affect older tables', () => {
  const mirror = new Map<string, number>();
  let table = Table.empty<number>();
  // The fixed seed makes every run use the same sequence, so a failure can be repeated.
  let seed = 1;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  for (let step = 0; step < 20_000; step++) {
    const key = `G${random(3000)}`;
    // A remainder of 0, about one step in three, deletes; 1 and 2 write.
    if (random(3)) {
      table = table.with(key, step);
      mirror.set(key, step);
    } else {
      table = table.without(key);
      mirror.delete(key);
    }
  }
  const kept = table;
  // `entries()` is evaluated once, so the loop goes through the full list although `table` is
  // replaced in each pass.
  for (const [key] of table.entries()) table = table.without(key);
  expect(table.size).toBe(0);
  expect(table.entries()).toEqual([]);
  expect(kept.size).toBe(mirror.size);
  expect(Object.fromEntries(kept.entries())).toEqual(Object.fromEntries(mirror));
});

it('a table distinguishes keys with the same hash', () => {
  // The string hash gives both keys 2112: 65 * 31 + 97 for `Aa` and 66 * 31 + 66 for `BB`. They
  // therefore end up in one chain.
  const table = Table.of({ Aa: 1, BB: 2, other: 3 });
  expect([table.get('Aa'), table.get('BB'), table.size]).toEqual([1, 2, 3]);
  expect(Object.fromEntries(table.with('Aa', 4).without('BB').entries())).toEqual({ Aa: 4, other: 3 });
  // Writing the row that is already there returns the same table, so comparisons by reference see
  // no change.
  expect(table.with('Aa', 1)).toBe(table);
});

it('a table returns the keys that may have changed since an earlier table: all changed ones, and only a few others', () => {
  const rows = Object.fromEntries(Array.from({ length: 3000 }, (_, id) => [`G${id}`, id]));
  const earlier = Table.of(rows);
  const later = earlier.with('G5', -1).with('new', 1).without('G7');
  expect([...earlier.keysChangedSince(earlier)]).toEqual([]);
  const changed = later.keysChangedSince(earlier);
  expect(['G5', 'new', 'G7'].every((key) => changed.has(key))).toBe(true);
  expect(changed.size).toBeLessThan(10);
  expect(earlier.keysChangedSince(Table.empty()).size).toBe(3000);
});
