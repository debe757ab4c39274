import { DateTime } from './DateTime';

/**
 * Returns only the time of day for a time today, otherwise the date and the time. Accepts milliseconds, digits or a
 * date text. Empty for an invalid time.
 */
export function formatWhen(time: number | string | null | undefined): string {
  const stamp = typeof time === 'string' && !/^\d+$/.test(time) ? Date.parse(time) : Number(time);
  return stamp ? new DateTime(stamp).showTimeOrBothBasedOnToday() : '';
}
