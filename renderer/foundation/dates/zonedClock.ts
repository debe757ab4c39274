import { zonedFormatter } from './formatInZone';

const DAY = 86_400_000;

const clockFields: Intl.DateTimeFormatOptions = {
  hourCycle: 'h23',
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  hour: 'numeric',
  minute: 'numeric',
  second: 'numeric',
};

type ClockFields = [month: number, day: number, year: number, hour: number, minute: number, second: number];

/**
 * What a clock in the zone shows, to the second, as if it stood in UTC: there every day has 24 hours and every hour
 * exists. The date library's own zoned dates count on the machine's clock, and show a wrong hour where that one skips.
 */
export function zonedClock(instant: number, zone: string): number {
  if (Number.isNaN(new Date(instant).getTime())) return Number.NaN;
  const digits = zonedFormatter('en-US', zone, clockFields).format(instant).match(/\d+/g) ?? [];
  const [month, day, year, hour, minute, second] = digits.map(Number) as ClockFields;
  return Date.UTC(year, month - 1, day, hour, minute, second);
}

/** How many calendar days the instant lies after the reference, by the zone's calendar. */
export const dayDifference = (instant: number, reference: number, zone: string): number =>
  Math.floor(zonedClock(instant, zone) / DAY) - Math.floor(zonedClock(reference, zone) / DAY);
