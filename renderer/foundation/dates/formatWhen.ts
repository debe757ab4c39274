import { DateTime } from './DateTime';

/**
 * Returns the date and the time, or only the time if it is today. Accepts a timestamp or a date text such as
 * "2024-03-04T12:00:00Z". Empty for an invalid time.
 */
export function formatWhen(time: number | string | null | undefined): string {
  const stamp = typeof time === 'string' && !/^\d+$/.test(time) ? Date.parse(time) : Number(time);
  return stamp ? new DateTime(stamp).showTimeOrBothBasedOnToday() : '';
}
