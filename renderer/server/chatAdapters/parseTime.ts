import { DAY_MS } from '../../../common/durations';

const ZERO = 48;
const LETTER_Z = 90;
const DAYS_BEFORE_MONTH = [0, 0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334];

/** Stands for an invalid digit. It is so far below 0 that every sum with it stays negative. */
const NO_DIGIT = -10_000;

function digit(text: string, at: number): number {
  const value = text.charCodeAt(at) - ZERO;
  return value >= 0 && value <= 9 ? value : NO_DIGIT;
}

const twoDigits = (text: string, at: number): number => digit(text, at) * 10 + digit(text, at + 1);

/**
 * Returns a date and time in milliseconds, or NaN for invalid text. Parses the server's usual form
 * (2024-05-01T10:20:30.123Z) itself, because `Date.parse` takes four times as long.
 */
export function parseTime(text: string): number {
  const { length } = text;
  if ((length !== 24 && length !== 20) || text.charCodeAt(length - 1) !== LETTER_Z) return Date.parse(text);
  const year = twoDigits(text, 0) * 100 + twoDigits(text, 2);
  const month = twoDigits(text, 5);
  const day = twoDigits(text, 8);
  const hour = twoDigits(text, 11);
  const minute = twoDigits(text, 14);
  const second = twoDigits(text, 17);
  const millis = length === 24 ? twoDigits(text, 20) * 10 + digit(text, 22) : 0;
  const isDate = year >= 1970 && year < 2100 && month > 0 && month <= 12 && day > 0 && day <= 28;
  const isTime = hour >= 0 && hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60 && millis >= 0;
  // `Date.parse` reads all other formats. It also reads days after the 28th, because it knows which months have them.
  if (!isDate || !isTime) return Date.parse(text);
  const leapDays = ((year - 1969) >> 2) + (month > 2 && year % 4 === 0 ? 1 : 0);
  const days = (year - 1970) * 365 + leapDays + (DAYS_BEFORE_MONTH[month] as number) + day - 1;
  return days * DAY_MS + ((hour * 60 + minute) * 60 + second) * 1000 + millis;
}
