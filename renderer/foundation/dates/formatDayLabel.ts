import { formatInZone } from './formatInZone';
import { getUserTimeZone } from './timeZones';

interface DayLabelOptions {
  weekday?: boolean;
  now?: number;
}

/** Formats a day in the user's time zone and language. Leaves out the current year. */
export function formatDayLabel(instant: number, { weekday = true, now = Date.now() }: DayLabelOptions = {}): string {
  const zone = getUserTimeZone();
  const yearOf = (time: number) => formatInZone(time, zone, { year: 'numeric' });
  return formatInZone(instant, zone, {
    month: 'short',
    day: 'numeric',
    ...(weekday && { weekday: 'short' }),
    ...(yearOf(instant) !== yearOf(now) && { year: 'numeric' }),
  });
}
