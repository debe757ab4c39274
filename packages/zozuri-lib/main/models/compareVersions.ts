/**
 * Returns 1 when version `a` is newer than `b`, -1 when it is older, and 0 when both are equal. Missing or invalid
 * parts count as 0.
 */
export function compareVersions(a: string, b: string): -1 | 0 | 1 {
  const left = partsOf(a);
  const right = partsOf(b);
  for (let place = 0; place < Math.max(left.length, right.length); place += 1) {
    const difference = (left[place] ?? 0) - (right[place] ?? 0);
    if (difference !== 0) return difference > 0 ? 1 : -1;
  }
  return 0;
}

const partsOf = (version: string) => version.split('.').map((part) => Number.parseInt(part, 10) || 0);
