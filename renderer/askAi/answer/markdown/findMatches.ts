interface TextRange {
  start: number;
  end: number;
}

/** Returns the positions of the search text, ignoring upper and lower case. */
export function findMatches(text: string, query: string): TextRange[] {
  if (!query.trim()) return [];
  const pattern = new RegExp(query.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'), 'giu');
  return Array.from(text.matchAll(pattern), ({ index, 0: found }) => ({ start: index, end: index + found.length }));
}
