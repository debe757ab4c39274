/**
 * True when `since` is less than `ms` ago. False for a time in the future, which occurs after the clock was set back.
 */
export function isWithin(ms: number, since: number, now = Date.now()): boolean {
  return now >= since && now - since < ms;
}
