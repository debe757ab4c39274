import type { CalendarEventRow } from '../calendarSchemas';
import { dateAt, plusDays } from './calendarDates';

type Times = Pick<CalendarEventRow, 'start' | 'end' | 'all_day'>;

/** The first and the last date that an event touches. One that ends at midnight doesn't touch the day that begins then. */
function datesOf({ start, end, all_day: allDay }: Times, zone: string): [first: string, last: string] | null {
  if (allDay) return [start.slice(0, 10), plusDays(end.slice(0, 10), -1)];
  const [startsAt, endsAt] = [Date.parse(start), Date.parse(end)];
  if (Number.isNaN(startsAt) || Number.isNaN(endsAt)) return null;
  return [dateAt(startsAt, zone), dateAt(endsAt - 1, zone)];
}

/** The events that touch each of the dates, in the given order. */
export function eventsByDay(
  events: readonly CalendarEventRow[],
  dates: readonly string[],
  zone: string,
): Map<string, CalendarEventRow[]> {
  const byDay = new Map(dates.map((date) => [date, [] as CalendarEventRow[]]));
  for (const event of events) {
    const [first, last] = datesOf(event, zone) ?? ['', ''];
    // A month holds many events of one day each: those need no look at every date.
    if (first === last) byDay.get(first)?.push(event);
    else for (const date of dates) if (first <= date && date <= last) byDay.get(date)?.push(event);
  }
  return byDay;
}

/** The events that touch a date, in the given order. */
export const eventsOnDay = (events: readonly CalendarEventRow[], date: string, zone: string): CalendarEventRow[] =>
  eventsByDay(events, [date], zone).get(date) ?? [];
