import { formatInZone } from './formatInZone';
import { getUserTimeZone } from './timeZones';

interface DayLabelOptions {
  weekday?: boolean;
  now?: number;
}

/** The day of an instant in the person's zone and language. The year goes without saying while it is this one. */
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
