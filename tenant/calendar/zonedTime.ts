import { DAY_MS, MINUTE_MS } from '../../common/durations';

/**
 * Date formatters, keyed by time zone. In this file, a local time looks like "2026-03-29T02:30" and a date like
 * "2026-03-29".
 */

const clocks = new Map<string, Intl.DateTimeFormat>();

function clockOf(zone: string): Intl.DateTimeFormat {
  const known = clocks.get(zone);
  if (known) return known;
  const clock = new Intl.DateTimeFormat('en', {
    timeZone: zone,
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
  });
  clocks.set(zone, clock);
  return clock;
}

export function isZone(zone: string): boolean {
  try {
    clockOf(zone);
    return true;
  } catch {
    return false;
  }
}

/** Returns the difference to UTC in milliseconds. */
function zoneOffset(zone: string, at: number): number {
  const parts = clockOf(zone).formatToParts(at);
  const value = (type: string) => Number(parts.find((part) => part.type === type)?.value);
  const shown = Date.UTC(value('year'), value('month') - 1, value('day'), value('hour'), value('minute'));
  return shown - Math.floor(at / MINUTE_MS) * MINUTE_MS;
}

const asIfWorldTime = (local: string): number => Date.parse(local.length > 10 ? `${local}:00Z` : `${local}T00:00:00Z`);

/**
 * Converts a local time to a timestamp. When the clock is put back and the time exists twice, the first one counts.
 * When the clock is put forward and the time doesn't exist, an hour is added: 2:30 becomes 3:30.
 */
export function momentOf(local: string, zone: string): number {
  const shown = asIfWorldTime(local);
  const before = zoneOffset(zone, shown - DAY_MS);
  const after = zoneOffset(zone, shown + DAY_MS);
  if (before === after || zoneOffset(zone, shown - before) === before) return shown - before;
  return zoneOffset(zone, shown - after) === after ? shown - after : shown - before;
}

export const localTime = (at: number, zone: string): string =>
  new Date(at + zoneOffset(zone, at)).toISOString().slice(0, 16);

export const dateIn = (at: number, zone: string): string => localTime(at, zone).slice(0, 10);

/** For example "2026-03-29T09:30:00+02:00". */
export function timeWithOffset(at: number, zone: string): string {
  const minutes = Math.round(zoneOffset(zone, at) / MINUTE_MS);
  const two = (value: number) => String(Math.floor(Math.abs(value))).padStart(2, '0');
  return `${localTime(at, zone)}:00${minutes < 0 ? '-' : '+'}${two(minutes / 60)}:${two(Math.abs(minutes) % 60)}`;
}

/** Days since 1 January 1970. */
export const dayNumber = (date: string): number => asIfWorldTime(date.slice(0, 10)) / DAY_MS;

/** `local` can be a date or a local time. The result has the same format. */
export const plusMinutes = (local: string, minutes: number): string =>
  new Date(asIfWorldTime(local) + minutes * MINUTE_MS).toISOString().slice(0, local.length);

export const plusDays = (local: string, days: number): string => plusMinutes(local, days * 24 * 60);

/** 0 is Sunday. */
export const weekdayOf = (date: string): number => new Date(asIfWorldTime(date)).getUTCDay();
