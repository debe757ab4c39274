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

/** How far a zone's clock is ahead through a whole day; null for a day on which it is changed. */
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
 * What a clock in the zone shows, to the second, as if it stood in UTC: there every day has 24 hours and every hour
 * exists. The date library's own zoned dates count on the machine's clock, and show a wrong hour where that one skips.
 * A list of messages asks for many times of few days, and the platform takes long to answer, so each day is asked for once.
 */
export function zonedClock(instant: number, zone: string): number {
  if (Number.isNaN(new Date(instant).getTime())) return Number.NaN;
  const offset = offsetOfDay(Math.floor(instant / DAY_MS), zone);
  return offset === null ? readClock(instant, zone) : Math.floor(instant / 1000) * 1000 + offset;
}

/** How many calendar days the instant lies after the reference, by the zone's calendar. */
export const dayDifference = (instant: number, reference: number, zone: string): number =>
  Math.floor(zonedClock(instant, zone) / DAY_MS) - Math.floor(zonedClock(reference, zone) / DAY_MS);

/** The instant at which a clock in the zone shows this. In an hour that the clock skips it is as much later as is skipped. */
export function instantOfClock(clock: number, zone: string): number {
  const offsetAt = (instant: number) => zonedClock(instant, zone) - instant;
  const near = clock - offsetAt(clock);
  const exact = clock - offsetAt(near);
  return zonedClock(exact, zone) === clock ? exact : Math.max(near, exact);
}
