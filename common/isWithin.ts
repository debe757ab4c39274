/**
 * Whether `since` lies less than `ms` back. After the clock was set back it lies ahead: then nobody knows how long ago it was,
 * and the span counts as over. Without that, "a moment ago" would last until the clock has caught up.
 */
export function isWithin(ms: number, since: number, now = Date.now()): boolean {
  return now >= since && now - since < ms;
}
