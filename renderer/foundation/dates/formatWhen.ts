import { DateTime } from './DateTime';

/** The time alone for today, else date and time; empty for what is no time. Takes milliseconds, digits or a date text. */
export function formatWhen(time: number | string | null | undefined): string {
  const stamp = typeof time === 'string' && !/^\d+$/.test(time) ? Date.parse(time) : Number(time);
  return stamp ? new DateTime(stamp).showTimeOrBothBasedOnToday() : '';
}
