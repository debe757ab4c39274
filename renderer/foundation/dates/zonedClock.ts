import { DAY_MS } from '../../../common/durations';
import { zonedFormatter } from './formatInZone';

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

function readClock(instant: number, zone: string): number {
  const digits = zonedFormatter('en-US', zone, clockFields).format(instant).match(/\d+/g) ?? [];
  const [month, day, year, hour, minute, second] = digits.map(Number) as ClockFields;
  return Date.UTC(year, month - 1, day, hour, minute, second);
}

/** UTC offsets in milliseconds, keyed by day and time zone. Null for a day on which the clocks change. */
const offsets = new Map<string, number | null>();

function offsetOfDay(day: number, zone: string): number | null {
  const key = `${day} ${zone}`;
  let offset = offsets.get(key);
  if (offset === undefined) {
    const [start, end] = [day * DAY_MS, (day + 1) * DAY_MS].map((instant) => readClock(instant, zone) - instant);
    offset = start === end ? (start as number) : null;
    offsets.set(key, offset);
  }
  return offset;
}

/**
 * Returns the local time in a time zone as if it were UTC: for 14:07 in New York, the timestamp of 14:07 UTC. The date
 * library isn't used, because its result is wrong if the computer's own clock skips that hour in spring.
 */
export function zonedClock(instant: number, zone: string): number {
  if (Number.isNaN(new Date(instant).getTime())) return Number.NaN;
  const offset = offsetOfDay(Math.floor(instant / DAY_MS), zone);
  return offset === null ? readClock(instant, zone) : Math.floor(instant / 1000) * 1000 + offset;
}

/** Returns the number of calendar days in the time zone from `reference` to `instant`. */
export const dayDifference = (instant: number, reference: number, zone: string): number =>
  Math.floor(zonedClock(instant, zone) / DAY_MS) - Math.floor(zonedClock(reference, zone) / DAY_MS);

/**
 * The reverse of `zonedClock`. If the clocks in the time zone skip that local time in spring, the result is later by
 * the skipped hour.
 */
export function instantOfClock(clock: number, zone: string): number {
  const offsetAt = (instant: number) => zonedClock(instant, zone) - instant;
  const near = clock - offsetAt(clock);
  const exact = clock - offsetAt(near);
  return zonedClock(exact, zone) === clock ? exact : Math.max(near, exact);
}
