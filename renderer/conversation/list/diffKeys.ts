type Keys = readonly string[];

/** The difference between two lists: at `start`, `removed` keys were replaced by `added` new ones. */
export interface KeyDiff {
  start: number;
  removed: number;
  added: number;
}

export function diffKeys(earlier: Keys, keys: Keys): KeyDiff {
  const shorter = Math.min(earlier.length, keys.length);
  let start = 0;
  while (start < shorter && earlier[start] === keys[start]) start += 1;
  let end = 0;
  while (end < shorter - start && earlier.at(-1 - end) === keys.at(-1 - end)) end += 1;
  return { start, removed: earlier.length - start - end, added: keys.length - start - end };
}
