import type { CalendarViewName } from '../calendarSchemas';
import { clockOfDate, dateAt, dateOfClock, formatDate, formatDates, plusDays, weekdayOf } from './calendarDates';

/** Dates have the form 2024-09-06. */
export interface CalendarDays {
  from: string;
  /** The first day after the range. */
  to: string;
  days: string[];
}

const lengths: Record<CalendarViewName, number> = { month: 42, week: 7, agenda: 30, day: 1 };
const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

/** Returns the days that a view shows. An empty `anchor` means today. */
export function calendarRangeFor(
  anchor: string,
  view: CalendarViewName,
  zone: string,
  weekStart: string,
): CalendarDays {
  let from = anchor || dateAt(Date.now(), zone);
  if (view === 'month') from = `${from.slice(0, 7)}-01`;
  if (view === 'week' || view === 'month') {
    const start = weekdays.includes(weekStart) ? weekdays.indexOf(weekStart) : 1;
    from = plusDays(from, -((weekdayOf(from) - start + 7) % 7));
  }
  const days = Array.from({ length: lengths[view] }, (_, index) => plusDays(from, index));
  return { from, to: plusDays(from, days.length), days };
}

/** Returns the same day of the next or previous month. If that month is shorter, returns its last day. */
function moveMonth(date: string, step: -1 | 1): string {
  const [year = 0, month = 0, day = 0] = date.split('-').map(Number);
  const last = new Date(Date.UTC(year, month + step, 0)).getUTCDate();
  return dateOfClock(Date.UTC(year, month - 1 + step, Math.min(day, last)));
}

/** Moves the selected date back (-1) or forwards (1), for example by a week in the week view. */
export const moveAnchor = (anchor: string, view: CalendarViewName, step: -1 | 1): string =>
  view === 'month' ? moveMonth(anchor, step) : plusDays(anchor, step * lengths[view]);

export function rangeTitle(anchor: string, view: CalendarViewName, days: readonly string[]): string {
  if (view === 'day') return formatDate(anchor, 'MMMM D, YYYY');
  if (view === 'month') return formatDate(anchor, 'MMMM YYYY');
  const [first = anchor, last = anchor] = [days[0], days.at(-1)];
  return formatDates(first, last);
}

export const isDate = (text: string): boolean =>
  /^\d{4}-\d\d-\d\d$/.test(text) && !Number.isNaN(clockOfDate(text)) && dateOfClock(clockOfDate(text)) === text;
