import { DAY_MS } from '../../../common/durations';
import { zonedClock } from '../../foundation/dates/zonedClock';
import { translator } from '../../foundation/text/translator';
import type { CalendarEventRow } from '../calendarSchemas';
import {
  clockOfDate,
  dateOfClock,
  formatClock,
  formatDate,
  LONG_DAY,
  plusDays,
  SHORT_DAY,
  timeLabel,
  zoneAbbreviation,
} from './calendarDates';

type TimedEvent = Pick<CalendarEventRow, 'start' | 'end' | 'all_day'>;

/** Removes the date before formatting, so that `formatClock` caches each time of day only once. */
const shortTime = (clock: number): string => timeLabel(clock % DAY_MS);

/** Returns the start and end time, without the date. */
export const eventTimes = ({ start, end }: TimedEvent, zone: string): string[] =>
  [start, end].map((time) => shortTime(zonedClock(Date.parse(time), zone)));

export const eventTimeLabel = (event: TimedEvent, zone: string): string =>
  event.all_day ? translator.__('calendar_all_day') : eventTimes(event, zone).join(' – ');

/** Returns the date, the start time and the end time. For an all-day event, returns only the dates. */
export function eventWhenLabel({ start, end, all_day: allDay }: TimedEvent, zone: string): string {
  if (allDay) {
    const [first, last] = [start.slice(0, 10), plusDays(end.slice(0, 10), -1)];
    if (first >= last) return formatDate(first, LONG_DAY);
    return `${formatDate(first, SHORT_DAY)} – ${formatDate(last, SHORT_DAY)}`;
  }
  const [startsAt, endsAt] = [Date.parse(start), Date.parse(end)] as [number, number];
  const [from, to] = [zonedClock(startsAt, zone), zonedClock(endsAt, zone)];
  if (Number.isNaN(from) || Number.isNaN(to)) return '';
  const isClockChanged = from - startsAt !== to - endsAt;
  const time = (clock: number, instant: number) =>
    isClockChanged ? `${timeLabel(clock)} ${zoneAbbreviation(instant, zone)}` : timeLabel(clock);
  const isSameDay = dateOfClock(from) === dateOfClock(to);
  const lastDay = isSameDay ? '' : `${formatClock(to, SHORT_DAY)} · `;
  return `${formatClock(from, LONG_DAY)} · ${time(from, startsAt)} – ${lastDay}${time(to, endsAt)}`;
}

/**
 * Returns the time at which the event starts on this day. If it started earlier, returns the time at which it ends.
 * Empty when the event lasts the whole day.
 */
export function dayTimeLabel({ start, end, all_day: allDay }: TimedEvent, date: string, zone: string): string {
  if (allDay) return '';
  const midnight = clockOfDate(date);
  const [from = 0, to = 0] = [start, end].map((time) => zonedClock(Date.parse(time), zone));
  if (from >= midnight) return shortTime(from);
  return to <= midnight + DAY_MS ? `– ${shortTime(to)}` : '';
}
