/**
 * True when `since` is less than `ms` ago. A time in the future means that the clock was set back, and counts as too
 * long ago. Otherwise "a moment ago" would last until the clock has caught up.
 */
export function isWithin(ms: number, since: number, now = Date.now()): boolean {
  return now >= since && now - since < ms;
}
