import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';
import { setDateLocale, twelveHourFormat } from '../../foundation/dates/dateLocale';
import { zonedFormatter } from '../../foundation/dates/formatInZone';
import { instantOfClock, zonedClock } from '../../foundation/dates/zonedClock';
import { storage } from '../../foundation/session/storage';

dayjs.extend(utc);

/*
 * The calendar's dates are written as year, month and day joined by hyphens, and counted as days in UTC, where each has 24
 * hours. A clock is what a zone shows, as if it stood in UTC.
 */

export const DAY = 86_400_000;
export const HOUR = 3_600_000;
export const MINUTE = 60_000;

export const dateOfClock = (clock: number): string => new Date(clock).toISOString().slice(0, 10);
export const clockOfDate = (date: string): number => Date.parse(`${date}T00:00:00Z`);

export const dateAt = (instant: number, zone: string): string => dateOfClock(zonedClock(instant, zone));

/** What the zone's clock shows, to the minute, as 2024-09-06T09:00. */
export const localTimeAt = (instant: number, zone: string): string =>
  new Date(zonedClock(instant, zone)).toISOString().slice(0, 16);

/** The instant at which the zone's clock shows a date, or a time written as 2024-09-06T09:00. */
export const instantOfLocal = (local: string, zone: string): number =>
  instantOfClock(Date.parse(`${local.length === 10 ? `${local}T00:00` : local}:00Z`), zone);

export const plusDays = (date: string, days: number): string => dateOfClock(clockOfDate(date) + days * DAY);

/** 0 is Sunday. */
export const weekdayOf = (date: string): number => new Date(clockOfDate(date)).getUTCDay();

/** In the language of the client, by the patterns of the date library. */
export function formatClock(clock: number, pattern: string): string {
  setDateLocale(storage.Get('appLanguage'));
  return dayjs.utc(clock).format(pattern);
}

export const formatDate = (date: string, pattern: string): string => formatClock(clockOfDate(date), pattern);

export const LONG_DAY = 'dddd, MMMM D';
export const SHORT_DAY = 'ddd, MMM D';

export const timeLabel = (clock: number): string => {
  setDateLocale(storage.Get('appLanguage'));
  return dayjs.utc(clock).format(twelveHourFormat());
};

/** Where a zone's short name is in use: elsewhere the platform tells the distance from UTC in its place. */
const PLACES = ['en-US', 'en-GB', 'en-AU', 'en-IN'];

/** The zone's short name at that moment, as "EDT". */
export function zoneAbbreviation(instant: number, zone: string): string {
  const nameIn = (language: string) =>
    zonedFormatter(language, zone, { timeZoneName: 'short' })
      .formatToParts(instant)
      .find(({ type }) => type === 'timeZoneName')?.value ?? '';
  const names = PLACES.map(nameIn);
  return names.find((name) => !/^(GMT|UTC)[+-]/.test(name)) ?? names[0] ?? '';
}
