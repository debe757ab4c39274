import { DAY_MS, MINUTE_MS } from '../../../../common/durations';
import { appLanguageLocale, zonedFormatter } from '../../../foundation/dates/formatInZone';
import { instantOfClock, zonedClock } from '../../../foundation/dates/zonedClock';
import {
  type ClockTime,
  type DetectedDate,
  parseDetectedTime,
} from '../../../foundation/messageText/parseDetectedTime';
import { knownZoneOrGuess, timeZoneAbbreviations, UTC_OFFSET_PATTERN } from './timeZoneAbbreviations';

const FARTHEST_OFFSET = 14 * 60;
/** A date without a year means the closest such date before or after the message, so it is at most half a year away. */
const HALF_YEAR = 183 * DAY_MS;

export interface ResolvedTime {
  start: number;
  end: number | null;
  allDay: boolean;
  zone: string;
  /** True when the text itself contains a time zone. */
  zoneNamed: boolean;
  /** The date, for example 2024-01-10, if the text contains no time of day. Otherwise null. */
  date: string | null;
}

/**
 * Converts between timestamps and the local time of a time zone. The local time is also a number: 3 pm is stored as the
 * timestamp of 3 pm UTC.
 */
interface Clock {
  zone: string;
  isNamed: boolean;
  show: (instant: number) => number;
  instantOf: (shown: number) => number;
}

const zoneClock = (zone: string, isNamed: boolean): Clock => ({
  zone,
  isNamed,
  show: (instant) => zonedClock(instant, zone),
  instantOf: (shown) => instantOfClock(shown, zone),
});

/**
 * Returns the `Clock` of the time zone in the text. If the text contains none, the reader's time zone is used. Null for
 * an invalid offset such as UTC+15.
 */
function clockFor(written: string | null, readerZone: string): Clock | null {
  const offset = written?.match(UTC_OFFSET_PATTERN);
  if (offset) {
    const minutes = Number(offset[2]) * 60 + Number(offset[3] ?? 0);
    const shift = (offset[1] === '-' ? -minutes : minutes) * MINUTE_MS;
    if (minutes > FARTHEST_OFFSET) return null;
    return {
      zone: readerZone,
      isNamed: true,
      show: (instant) => instant + shift,
      instantOf: (shown) => shown - shift,
    };
  }
  const named = timeZoneAbbreviations.get(written ?? '');
  return zoneClock(named ?? readerZone, named !== undefined);
}

function calendarDay(year: number, month: number, day: number): number | null {
  const date = new Date(Date.UTC(year, month, day));
  return date.getUTCMonth() === month && date.getUTCDate() === day ? date.getTime() : null;
}

/**
 * Returns the day that a date such as "next Monday" means, as midnight UTC. `reference` is the day on which the message
 * was sent. Null when the date doesn't exist.
 */
function dayFor(date: DetectedDate | null, reference: number): number | null {
  if (!date) return reference;
  if (date.kind === 'relative') return reference + date.days * DAY_MS;
  if (date.kind === 'weekday') {
    const days = (date.weekday - new Date(reference).getUTCDay() + 7) % 7;
    return reference + (days || (date.next ? 7 : 0)) * DAY_MS;
  }
  const { year, month, day } = date;
  if (year !== null) return calendarDay(year, month, day);
  const thisYear = new Date(reference).getUTCFullYear();
  const near = calendarDay(thisYear, month, day);
  if (near === null || Math.abs(near - reference) <= HALF_YEAR) return near;
  return calendarDay(near < reference ? thisYear + 1 : thisYear - 1, month, day);
}

const baseInstant = (sentAt: number | string | null | undefined): number => {
  const sent = typeof sentAt === 'string' ? Date.parse(sentAt) : sentAt;
  return sent && Number.isFinite(sent) && sent > 0 ? sent : Date.now();
};

/**
 * Converts a written time or date to timestamps, relative to when the message was sent. Null for an invalid date, for
 * example February 30.
 */
export function detectedTimeFor(
  text: string,
  sentAt: number | string | null | undefined,
  readerZone: string | null | undefined,
): ResolvedTime | null {
  const written = parseDetectedTime(text);
  const reader = knownZoneOrGuess(readerZone);
  const clock = written && clockFor(written.zone, reader);
  if (!clock) return null;
  const reference = Math.floor(clock.show(baseInstant(sentAt)) / DAY_MS) * DAY_MS;
  const day = dayFor(written.date, reference);
  if (day === null) return null;
  if (!written.start) {
    const date = new Date(day).toISOString().slice(0, 10);
    return { start: instantOfClock(day, reader), end: null, allDay: true, zone: reader, zoneNamed: false, date };
  }
  const at = ({ hour, minute }: ClockTime, days = 0) =>
    clock.instantOf(day + days * DAY_MS + (hour * 60 + minute) * MINUTE_MS);
  const start = at(written.start);
  let end = written.end && at(written.end);
  if (written.end && end !== null && end <= start) end = at(written.end, 1);
  if (Number.isNaN(start) || Number.isNaN(end)) return null;
  return { start, end, allDay: false, zone: clock.zone, zoneNamed: clock.isNamed, date: null };
}

const wholeDay: Intl.DateTimeFormatOptions = { weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' };
const dayAndTime: Intl.DateTimeFormatOptions = {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
  timeZoneName: 'short',
};

export function formatDetectedTime(time: ResolvedTime, readerZone: string | null | undefined): string {
  const zone = knownZoneOrGuess(readerZone);
  const yearOf = (instant: number) => new Date(zonedClock(instant, zone)).getUTCFullYear();
  const year = yearOf(time.start) === yearOf(Date.now()) ? undefined : 'numeric';
  const options = time.allDay ? wholeDay : { ...dayAndTime, year };
  const formatter = zonedFormatter(appLanguageLocale(), zone, options as Intl.DateTimeFormatOptions);
  return time.end === null ? formatter.format(time.start) : formatter.formatRange(time.start, time.end);
}
