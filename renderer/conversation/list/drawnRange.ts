import { heightBetween, type LoadedRows } from './loadedRows';
import type { Range } from './messageListLines';

/**
 * Number of rows that are drawn in one step, unless a larger space must be filled at once. It is small, so that such a
 * step delays no frame.
 */
const ROWS_AT_ONCE = 8;

type Keys = readonly string[];
type Rows = Pick<LoadedRows, 'heights'>;

/** Returns the new indexes of a range of rows after the list has changed. Null when none of these rows is left. */
export function followRange({ first, end }: Range, earlier: Keys, keys: Keys): Range | null {
  const drawn = earlier.slice(first, end);
  const isStill = (key: string) => keys.includes(key);
  const top = drawn.find(isStill);
  const bottom = drawn.findLast(isStill);
  if (top === undefined || bottom === undefined) return null;
  // Also includes up to `ROWS_AT_ONCE` new rows below the range, for example messages that have just arrived.
  const below = keys.indexOf(bottom) + 1;
  const following = keys.slice(below, below + ROWS_AT_ONCE);
  const known = following.indexOf(earlier[end] ?? '');
  return { first: keys.indexOf(top), end: below + (known < 0 ? following.length : known) };
}

/**
 * Adds rows at both ends of the range to fill the given heights in pixels. Each end gets at least `ROWS_AT_ONCE` rows,
 * but none if its height is 0 or less.
 */
export function growRange(rows: Rows, { first, end }: Range, above: number, below: number): Range {
  const { heights } = rows;
  let start = above > 0 ? Math.max(first - ROWS_AT_ONCE, 0) : first;
  let stop = below > 0 ? Math.min(end + ROWS_AT_ONCE, heights.length) : end;
  let leftAbove = above - heightBetween(rows, start, first);
  let leftBelow = below - heightBetween(rows, end, stop);
  while (leftAbove > 0 && start > 0) {
    start -= 1;
    leftAbove -= heights[start] ?? 0;
  }
  while (leftBelow > 0 && stop < heights.length) {
    leftBelow -= heights[stop] ?? 0;
    stop += 1;
  }
  return { first: start, end: stop };
}

/** Removes rows at both ends of the range. `above` and `below` are the maximum heights to remove, in pixels. */
export function shrinkRange({ heights }: Rows, { first, end }: Range, above: number, below: number): Range {
  let start = first;
  let stop = end;
  for (let left = above - (heights[start] ?? 0); left >= 0 && start < end; left -= heights[start] ?? 0) start += 1;
  for (let left = below - (heights[stop - 1] ?? 0); left >= 0 && stop > start; left -= heights[stop - 1] ?? 0)
    stop -= 1;
  return { first: start, end: stop };
}

/** Corrects the estimated heights of the drawn rows, so that their sum is the measured `height`. */
export function learnHeight({ heights }: Rows, { first, end }: Range, height: number): void {
  const guessed = heightBetween({ heights }, first, end);
  if (!guessed || !height || Math.abs(guessed - height) < 1) return;
  for (let index = first; index < end; index += 1) heights[index] = ((heights[index] ?? 0) * height) / guessed;
}

/** Returns the index of the row at this distance in pixels from the top of the list. */
export function rowAtHeight({ heights }: Rows, height: number): number {
  let left = height;
  let index = 0;
  while (index < heights.length - 1 && left > (heights[index] ?? 0)) {
    left -= heights[index] ?? 0;
    index += 1;
  }
  return index;
}
