import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';
import { DAY_MS } from '../../../common/durations';
import { appLanguageLocale, has24Hours, zonedFormatter } from '../../foundation/dates/formatInZone';
import { instantOfClock, zonedClock } from '../../foundation/dates/zonedClock';
import { storage } from '../../foundation/session/storage';

dayjs.extend(utc);

/*
 * Dates have the form 2024-09-06. They are calculated in UTC, where each day has 24 hours. A "clock" is the local time
 * of a zone, stored as if it were UTC.
 */

export const dateOfClock = (clock: number): string => new Date(clock).toISOString().slice(0, 10);
export const clockOfDate = (date: string): number => Date.parse(`${date}T00:00:00Z`);

export const dateAt = (instant: number, zone: string): string => dateOfClock(zonedClock(instant, zone));

/** Returns the local time in a zone, such as 2024-09-06T09:00. */
export const formatZonedDateTime = (instant: number, zone: string): string =>
  new Date(zonedClock(instant, zone)).toISOString().slice(0, 16);

/** Returns the instant of a local date or time, such as 2024-09-06T09:00. */
export const instantOfLocal = (local: string, zone: string): number =>
  instantOfClock(Date.parse(`${local.length === 10 ? `${local}T00:00` : local}:00Z`), zone);

export const plusDays = (date: string, days: number): string => dateOfClock(clockOfDate(date) + days * DAY_MS);

/** 0 is Sunday. */
export const weekdayOf = (date: string): number => new Date(clockOfDate(date)).getUTCDay();

/**
 * Converts an English pattern such as "ddd, MMM D" to options for `Intl`, which arranges the parts as is usual in the
 * user's language.
 */
const parts: ReadonlyArray<[part: RegExp, asked: Intl.DateTimeFormatOptions]> = [
  [/dddd/, { weekday: 'long' }],
  [/\bddd\b/, { weekday: 'short' }],
  [/MMMM/, { month: 'long' }],
  [/\bMMM\b/, { month: 'short' }],
  [/D/, { day: 'numeric' }],
  [/YYYY/, { year: 'numeric' }],
  [/h/, { hour: 'numeric', minute: '2-digit' }],
];

function writeClock(clock: number, pattern: string): string {
  const language = appLanguageLocale();
  if (!language || language.startsWith('en')) {
    const english = has24Hours() ? pattern.replace(/h(:mm)? A/, 'H:mm') : pattern;
    return dayjs.utc(clock).locale('en').format(english);
  }
  const asked = Object.assign({}, ...parts.map(([part, options]) => part.test(pattern) && options));
  return zonedFormatter(language, 'UTC', asked).format(clock);
}

/** Cache of formatted texts. A month shows hundreds of times and dates, but most of them are repeated. */
const written = new Map<string, string>();
const MOST_WRITTEN = 5000;

/** Formats a time in the language of the app. `pattern` is the format for English, for example "h:mm A". */
export function formatClock(clock: number, pattern: string): string {
  const key = `${storage.Get('appLanguage')} ${has24Hours()} ${pattern} ${clock}`;
  const known = written.get(key);
  if (known !== undefined) return known;
  if (written.size >= MOST_WRITTEN) written.clear();
  const text = writeClock(clock, pattern);
  written.set(key, text);
  return text;
}

export const formatDate = (date: string, pattern: string): string => formatClock(clockOfDate(date), pattern);

/** Formats a range of dates, with the year, in the language of the app. */
export function formatDates(first: string, last: string): string {
  const [whole, short] = ['MMM D, YYYY', 'MMM D'];
  const language = appLanguageLocale() ?? 'en';
  if (language.startsWith('en')) return `${formatDate(first, short)} – ${formatDate(last, whole)}`;
  // In Chinese, `formatRange` would write only numbers, so both dates are formatted separately.
  if (language.startsWith('zh')) {
    const isOneYear = first.slice(0, 4) === last.slice(0, 4);
    return `${formatDate(first, whole)} – ${formatDate(last, isOneYear ? short : whole)}`;
  }
  const dates = zonedFormatter(language, 'UTC', { year: 'numeric', month: 'short', day: 'numeric' });
  return dates.formatRange(clockOfDate(first), clockOfDate(last));
}

export const LONG_DAY = 'dddd, MMMM D';
export const SHORT_DAY = 'ddd, MMM D';

export const timeLabel = (clock: number): string => formatClock(clock, 'h:mm A');

/**
 * Variants of English to try. `Intl` knows the short name of a time zone, such as EDT, only in the English of its
 * region, and otherwise returns an offset such as GMT-4.
 */
const PLACES = ['en-US', 'en-GB', 'en-AU', 'en-IN'];

/** Returns the short name of a time zone at `instant`, such as EDT. */
export function zoneAbbreviation(instant: number, zone: string): string {
  const nameIn = (language: string) =>
    zonedFormatter(language, zone, { timeZoneName: 'short' })
      .formatToParts(instant)
      .find(({ type }) => type === 'timeZoneName')?.value ?? '';
  const names = PLACES.map(nameIn);
  return names.find((name) => !/^(GMT|UTC)[+-]/.test(name)) ?? names[0] ?? '';
}
