/*
 * Turns a phrase such as "tomorrow 3-5pm" into a date, a start, an end and a zone, or into null.
 * `parseDetectedTime` first cuts off the zone, then lets `readDate` take out the date, and finally
 * reads the times in what remains. Whatever is left after that may only be joining words and
 * punctuation, so one unexpected word rejects the whole phrase. Nothing is compared with the
 * current day, so weekdays, relative days and missing years stay as they were written.
 */
import { MONTH, WEEKDAY, ZONE } from './timePhrase';

/**
 * `month` counts from 0 for January and `weekday` from 0 for Sunday. `year` is null when none was
 * written.
 */
export type DetectedDate =
  | { kind: 'date'; year: number | null; month: number; day: number }
  | { kind: 'weekday'; weekday: number; next: boolean }
  | { kind: 'relative'; days: number };

export interface ClockTime {
  hour: number;
  minute: number;
}

interface DetectedTime {
  date: DetectedDate | null;
  start: ClockTime | null;
  end: ClockTime | null;
  zone: string | null;
  /** True when "am", "pm", "noon" or "midnight" makes clear that a time is meant. */
  clear: boolean;
}

const months = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
/**
 * February has 29 days, because a date without a year may fall in a leap year.
 */
const monthDays = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];
const weekdays = ['su', 'mo', 'tu', 'we', 'th', 'fr', 'sa'];

const YEAR = String.raw`(?:,?\s+(\d{4})(?!\d))?`;
const zoneAtEnd = new RegExp(String.raw`\s+(${ZONE})$`, 'i');
const isoDate = /\b(\d{4})-(\d{2})-(\d{2})\b/;
/**
 * The lookahead keeps an hour from being read as a day, as in "May 10:30". It also excludes a
 * following digit, because the pattern could otherwise fall back to "1" as the day.
 */
const monthFirst = new RegExp(String.raw`\b(${MONTH})\s+(\d{1,2})(?:st|nd|rd|th)?(?!\d|:|\s?[ap]\.?m\b)${YEAR}`, 'i');
const dayFirst = new RegExp(String.raw`\b(\d{1,2})(?:st|nd|rd|th)?\s+(?:of\s+)?(${MONTH})${YEAR}`, 'i');
const weekdayWord = new RegExp(String.raw`\b(?:(next|this)\s+)?(${WEEKDAY})`, 'i');
const relativeWord = /\b(?:today|tonight|(tomorrow|tmrw))\b/i;
const timeWord = /(\d{1,2})(?::(\d{2}))?\s?(?:([ap])\.?m\.?)?|noon|midnight/gi;
const joiningWords = /^(?:[\s,@\-–—]|\b(?:at|from|on|to|until|till)\b)*$/i;

/** Returns the match of `pattern`, and the rest of the text. */
function take(text: string, pattern: RegExp): [found: RegExpMatchArray | null, rest: string] {
  // The space keeps the words on both sides of the match apart. Without a match, the text is
  // returned unchanged.
  return [text.match(pattern), text.replace(pattern, ' ')];
}

function calendarDate(year: string | undefined, month: number, day: string | undefined): DetectedDate | null {
  const date = Number(day);
  // A month outside the table counts as having no days. "2024-13-01" has the index 12 here and
  // gives null.
  if (date < 1 || date > (monthDays[month] ?? 0)) return null;
  return { kind: 'date', year: year ? Number(year) : null, month, day: date };
}

const monthOf = (word = '') => months.indexOf(word.slice(0, 3).toLowerCase());

/** Returns the date and the rest of the text. Null for a date that doesn't exist, such as February 30. */
function readDate(text: string): { date: DetectedDate | null; rest: string } | null {
  const [iso, withoutIso] = take(text, isoDate);
  if (iso) {
    const date = calendarDate(iso[1], Number(iso[2]) - 1, iso[3]);
    return date && { date, rest: withoutIso };
  }
  let date: DetectedDate | null = null;
  let rest = text;
  const [byMonth, withoutByMonth] = take(text, monthFirst);
  const [byDay, withoutByDay] = byMonth ? [null, ''] : take(text, dayFirst);
  if (byMonth || byDay) {
    date = byMonth
      ? calendarDate(byMonth[3], monthOf(byMonth[1]), byMonth[2])
      : calendarDate(byDay?.[3], monthOf(byDay?.[2]), byDay?.[1]);
    if (!date) return null;
    rest = byMonth ? withoutByMonth : withoutByDay;
  }
  // The weekday is removed even when a calendar date was found, because it would otherwise be left
  // over as an unexpected word. `??=` then keeps the calendar date.
  const [weekday, withoutWeekday] = take(rest, weekdayWord);
  if (weekday) {
    const index = weekdays.indexOf((weekday[2] ?? '').slice(0, 2).toLowerCase());
    date ??= { kind: 'weekday', weekday: index, next: weekday[1]?.toLowerCase() === 'next' };
  }
  const [relative, withoutRelative] = take(withoutWeekday, relativeWord);
  if (relative) date ??= { kind: 'relative', days: relative[1] ? 1 : 0 };
  return { date, rest: withoutRelative };
}

type Marker = 'a' | 'p';

interface WrittenTime extends ClockTime {
  marker: Marker | null;
  hasMinutes: boolean;
}

function readTime([word, hour, minute, marker]: RegExpMatchArray): WrittenTime {
  // Only "noon" and "midnight" match without an hour. Both are written as 12 with a marker, which
  // `toClock` turns into 12:00 and 0:00.
  if (hour === undefined) {
    const isNoon = word.toLowerCase() === 'noon';
    return { hour: 12, minute: 0, marker: isNoon ? 'p' : 'a', hasMinutes: false };
  }
  return {
    hour: Number(hour),
    minute: Number(minute ?? 0),
    marker: (marker?.toLowerCase() as Marker | undefined) ?? null,
    hasMinutes: minute !== undefined,
  };
}

function toClock({ hour, minute }: WrittenTime, marker: Marker | null): ClockTime | null {
  if (minute > 59) return null;
  if (!marker) return hour <= 23 ? { hour, minute } : null;
  // The remainder turns 12am into 0 and 12pm into 12, while 3pm becomes 15. An hour such as 15 is
  // rejected when it has a marker.
  return hour >= 1 && hour <= 12 ? { hour: (hour % 12) + (marker === 'p' ? 12 : 0), minute } : null;
}

const minutesOf = ({ hour, minute }: ClockTime) => hour * 60 + minute;

/**
 * Returns the start of a written time. In "3-5pm", "pm" applies to both times. In "11-1pm", it only applies to the end,
 * because the start would otherwise be after the end.
 */
function startClock(first: WrittenTime, second: WrittenTime | undefined, end: ClockTime | null): ClockTime | null {
  const marker = first.marker ?? second?.marker ?? null;
  const start = toClock(first, marker);
  const isBorrowed = !first.marker && second?.marker;
  // In "11-1pm", the borrowed "pm" gives 23:00, which is after 13:00, so 11 is read again as "am".
  // A marker written at the start itself is kept, so "10pm-2am" returns a start that is later than
  // its end.
  if (!isBorrowed || !start || !end || minutesOf(start) <= minutesOf(end)) return start;
  return toClock(first, marker === 'p' ? 'a' : 'p');
}

/** Reads a written time or date. Null when the text contains anything else, or an impossible time such as 25:00. */
export function parseDetectedTime(text: string): DetectedTime | null {
  const trimmed = text.trim();
  const zone = trimmed.match(zoneAtEnd)?.[1]?.replace(/\s/g, '').toUpperCase() ?? null;
  // The zone must be gone before the remaining words are checked, because its letters aren't
  // joining words.
  const dated = readDate(trimmed.replace(zoneAtEnd, ''));
  if (!dated) return null;
  const { date, rest } = dated;
  const times = Array.from(rest.matchAll(timeWord), readTime);
  // "3-5pm" leaves only the dash once its times are removed, so it passes.
  if (times.length > 2 || !joiningWords.test(rest.replace(timeWord, ' '))) return null;
  const [first, second] = times;
  if (!first) return date && !zone ? { date, start: null, end: null, zone: null, clear: false } : null;
  // Numbers alone, as in "3-5", may mean anything. At least one time needs minutes or a marker.
  if (!times.some(({ marker, hasMinutes }) => marker || hasMinutes)) return null;
  const end = second ? toClock(second, second.marker) : null;
  const start = startClock(first, second, end);
  // `end` is null both for a missing and for an impossible second time, so `second` has to tell
  // them apart. "3pm" is accepted, but "3pm-25:00" isn't.
  if (!start || (second && !end)) return null;
  return { date, start, end, zone, clear: times.some(({ marker }) => marker !== null) };
}
