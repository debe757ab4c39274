const VERSION = /^\s*v?(\d+)\.(\d+)\.(\d+)\s*$/;

type Semver = readonly [major: number, minor: number, patch: number];

export function parseSemver(text: unknown): Semver | null {
  const match = typeof text === 'string' ? VERSION.exec(text) : null;
  return match ? [Number(match[1]), Number(match[2]), Number(match[3])] : null;
}

/**
 * Returns 1 when `a` is newer than `b`, -1 when it is older, 0 when they are equal, and null when one of them is not a
 * version.
 */
export function compareSemver(a: unknown, b: unknown): 1 | 0 | -1 | null {
  const left = parseSemver(a);
  const right = parseSemver(b);
  if (!left || !right) return null;
  for (const place of [0, 1, 2] as const) {
    if (left[place] !== right[place]) return left[place] > right[place] ? 1 : -1;
  }
  return 0;
}
