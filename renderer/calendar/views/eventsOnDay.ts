import { DAY_MS } from '../../../common/durations';
import { zonedClock } from '../../foundation/dates/zonedClock';
import type { CalendarEventRow } from '../calendarSchemas';
import { clockOfDate } from './calendarDates';

type Times = Pick<CalendarEventRow, 'start' | 'end' | 'all_day'>;

const dayNumber = (date: string): number => clockOfDate(date.slice(0, 10)) / DAY_MS;
const dayAt = (instant: number, zone: string): number => Math.floor(zonedClock(instant, zone) / DAY_MS);

/**
 * Returns the first and the last day of an event. An event that ends at midnight doesn't count for the next day. An
 * event without a length counts for the day on which it starts.
 */
function daysOf({ start, end, all_day: allDay }: Times, zone: string): [first: number, last: number] {
  const first = allDay ? dayNumber(start) : dayAt(Date.parse(start), zone);
  const last = allDay ? dayNumber(end) - 1 : dayAt(Date.parse(end) - 1, zone);
  return [first, Math.max(first, last)];
}

/** Returns the events of each day, in the given order. The dates must be consecutive. */
export function eventsByDay(
  events: readonly CalendarEventRow[],
  dates: readonly string[],
  zone: string,
): Map<string, CalendarEventRow[]> {
  const byDay = dates.map((): CalendarEventRow[] => []);
  const begin = dayNumber(dates[0] ?? '');
  for (const event of events) {
    const [first, last] = daysOf(event, zone);
    for (let day = Math.max(first - begin, 0); day <= Math.min(last - begin, dates.length - 1); day += 1) {
      byDay[day]?.push(event);
    }
  }
  return new Map(dates.map((date, day) => [date, byDay[day] ?? []]));
}

export const eventsOnDay = (events: readonly CalendarEventRow[], date: string, zone: string): CalendarEventRow[] =>
  eventsByDay(events, [date], zone).get(date) ?? [];
