import type { Person } from '../company/records';
import { dayNumber, momentOf, plusDays, weekdayOf } from './zonedTime';

export type Answer = 'yes' | 'maybe' | 'no';

/** With `allDay`, `start` and `end` are dates, and `end` is the last day. Otherwise they are local times in `zone`. */
export interface EventContent {
  title: string;
  html: string;
  location: string;
  joinUrl: string | null;
  visibility: string;
  allDay: boolean;
  start: string;
  end: string;
  zone: string;
}

export interface Repeat {
  every: 'day' | 'week' | 'month' | 'year';
  /** 2 means every second day, week or month. Ignored for yearly series. */
  interval?: number;
  /** Weekdays of a weekly series, or of a monthly series with `week`. 0 is Sunday. */
  weekdays?: number[];
  /**
   * For monthly series. For example, 2 means the second Tuesday of the month, and -1 the last one. Not set when the
   * series repeats on the same date of each month.
   */
  week?: number;
  until?: string;
}

export interface CalendarEvent {
  id: number;
  source: string;
  organizer: Person;
  /** Null when the guest has not responded. */
  guests: Map<Person, Answer | null>;
  content: EventContent;
  repeat: Repeat | null;
  /** Changes to single days of a series, keyed by their original date. Null means cancelled. */
  changes: Map<string, Partial<EventContent> | null>;
  /** Responses to single days of a series, keyed by date and person id, for example "2026-03-16 5". */
  answers: Map<string, Answer>;
  /**
   * Increases with every change to the event. Clients send this number with their own change, which is rejected if the
   * event has changed since.
   */
  revision: number;
  isCancelled: boolean;
}

export interface Occurrence extends EventContent {
  event: CalendarEvent;
  /** The original date in the series, even if this occurrence was moved. Empty for a single event. */
  day: string;
  startsAt: number;
  endsAt: number;
}

/** Weeks begin on Monday. 3 is added because 1 January 1970 was a Thursday. */
const weekNumber = (date: string): number => Math.floor((dayNumber(date) + 3) / 7);
const monthNumber = (date: string): number => Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7));

function isWeekOfMonth(date: string, week: number): boolean {
  if (week === -1) return plusDays(date, 7).slice(0, 7) !== date.slice(0, 7);
  return Math.ceil(Number(date.slice(8)) / 7) === week;
}

/** True when a series that begins on `first` has an occurrence on `date`. */
export function occursOn(repeat: Repeat, first: string, date: string): boolean {
  if (date < first || (repeat.until && date > repeat.until)) return false;
  const { every, interval = 1, week, weekdays = [weekdayOf(first)] } = repeat;
  switch (every) {
    case 'day':
      return (dayNumber(date) - dayNumber(first)) % interval === 0;
    case 'week':
      return weekdays.includes(weekdayOf(date)) && (weekNumber(date) - weekNumber(first)) % interval === 0;
    case 'month': {
      if ((monthNumber(date) - monthNumber(first)) % interval !== 0) return false;
      if (week) return weekdays.includes(weekdayOf(date)) && isWeekOfMonth(date, week);
      return date.slice(8) === first.slice(8);
    }
    case 'year':
      return date.slice(5) === first.slice(5, 10);
  }
}

/** Returns the event on one day of its series, or a single event if `day` is empty. Null when it was cancelled. */
export function occurrenceOn(event: CalendarEvent, day: string): Occurrence | null {
  const { content, repeat, changes } = event;
  const change = changes.get(day);
  if (event.isCancelled || change === null) return null;
  const later = repeat && day ? dayNumber(day) - dayNumber(content.start) : 0;
  const times = { start: plusDays(content.start, later), end: plusDays(content.end, later) };
  const own = { ...content, ...times, ...change };
  const startsAt = momentOf(own.start, own.zone);
  const endsAt = momentOf(own.allDay ? plusDays(own.end, 1) : own.end, own.zone);
  return { ...own, event, day, startsAt, endsAt };
}

/**
 * Returns the days on which a series can have an occurrence in the range. Includes a day before and after the range,
 * because the date depends on the time zone.
 */
function daysBetween({ content, repeat, changes }: CalendarEvent, from: string, to: string): string[] {
  const length = dayNumber(content.end) - dayNumber(content.start);
  if (!repeat) return content.start.slice(0, 10) <= plusDays(to, 1) && content.end >= plusDays(from, -1) ? [''] : [];
  const first = content.start.slice(0, 10);
  const days = new Set(changes.keys());
  for (let day = plusDays(from, -length - 1); day <= plusDays(to, 1); day = plusDays(day, 1)) {
    if (occursOn(repeat, first, day)) days.add(day);
  }
  return [...days];
}

/** Dates in the time zone `zone`. The range ends before the day `to`. */
export interface DateRange {
  from: string;
  to: string;
  zone: string;
}

/** Returns all occurrences of the events in the range, the earliest first. */
export function occurrencesBetween(events: Iterable<CalendarEvent>, { from, to, zone }: DateRange): Occurrence[] {
  const begins = momentOf(from, zone);
  const ends = momentOf(to, zone);
  const touches = (each: Occurrence) =>
    each.allDay ? each.start < to && each.end >= from : each.startsAt < ends && each.endsAt > begins;
  return [...events]
    .flatMap((event) => daysBetween(event, from, to).flatMap((day) => occurrenceOn(event, day) ?? []))
    .filter(touches)
    .sort((one, other) => one.startsAt - other.startsAt || one.title.localeCompare(other.title));
}

/**
 * Returns the dates of the next occurrences, from the date `from` on. Returns `['']` for an event that doesn't repeat.
 */
export function nextDays(event: CalendarEvent, from: string, count: number): string[] {
  if (!event.repeat) return [''];
  const days: string[] = [];
  const last = plusDays(from, 400);
  for (let day = from; day <= last && days.length < count; day = plusDays(day, 1)) {
    if (occursOn(event.repeat, event.content.start.slice(0, 10), day)) days.push(day);
  }
  return days;
}

export const hasDay = ({ repeat, content, changes }: CalendarEvent, day: string): boolean =>
  repeat ? changes.has(day) || occursOn(repeat, content.start.slice(0, 10), day) : day === '';
