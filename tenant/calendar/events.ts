import type { Person } from '../company/records';
import { dayNumber, momentOf, plusDays, weekdayOf } from './zonedTime';

export type Answer = 'yes' | 'maybe' | 'no';

/** One of whole days has dates, and `end` is its last one; any other has local times of its zone. */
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
  /** 2: every other one. */
  interval?: number;
  /** Of each week; 0 is Sunday. */
  weekdays?: number[];
  /** Of a month: the second such weekday, or -1 for the last one. Without it the date counts. */
  week?: number;
  until?: string;
}

export interface CalendarEvent {
  id: number;
  source: string;
  organizer: Person;
  /** Null: they haven't answered. */
  guests: Map<Person, Answer | null>;
  content: EventContent;
  repeat: Repeat | null;
  /** What differs on single days of a series, by the date that it gives them; null: cancelled. */
  changes: Map<string, Partial<EventContent> | null>;
  /** Answers for single days of a series, by the day and the person's id. */
  answers: Map<string, Answer>;
  /** Grows with every change, so that nobody writes over what they haven't seen. */
  revision: number;
  isCancelled: boolean;
}

export interface Occurrence extends EventContent {
  event: CalendarEvent;
  /** The date that its series gives it; empty for an event that comes once. */
  day: string;
  startsAt: number;
  endsAt: number;
}

/** In weeks that begin on Monday; the first day of 1970 was a Thursday. */
const weekNumber = (date: string): number => Math.floor((dayNumber(date) + 3) / 7);
const monthNumber = (date: string): number => Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7));

function isWeekOfMonth(date: string, week: number): boolean {
  if (week === -1) return plusDays(date, 7).slice(0, 7) !== date.slice(0, 7);
  return Math.ceil(Number(date.slice(8)) / 7) === week;
}

/** Whether a series that begins on one date comes on another. */
export function comesOn(repeat: Repeat, first: string, date: string): boolean {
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

/** An event as it is on one day of its series, or as it is when it comes once; null when that was cancelled. */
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

/** The days of a series that may touch the dates, seen from any zone. */
function daysBetween({ content, repeat, changes }: CalendarEvent, from: string, to: string): string[] {
  const length = dayNumber(content.end) - dayNumber(content.start);
  if (!repeat) return content.start.slice(0, 10) <= plusDays(to, 1) && content.end >= plusDays(from, -1) ? [''] : [];
  const first = content.start.slice(0, 10);
  const days = new Set(changes.keys());
  for (let day = plusDays(from, -length - 1); day <= plusDays(to, 1); day = plusDays(day, 1)) {
    if (comesOn(repeat, first, day)) days.add(day);
  }
  return [...days];
}

/** Dates, the last of them excluded, as they lie in the zone of who asks. */
export interface DateRange {
  from: string;
  to: string;
  zone: string;
}

/** All that touches a range, in order; whole days are the same dates in every zone. */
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

/** The first days of a series from a date on. */
export function nextDays(event: CalendarEvent, from: string, count: number): string[] {
  if (!event.repeat) return [''];
  const days: string[] = [];
  const last = plusDays(from, 400);
  for (let day = from; day <= last && days.length < count; day = plusDays(day, 1)) {
    if (comesOn(event.repeat, event.content.start.slice(0, 10), day)) days.push(day);
  }
  return days;
}

export const hasDay = ({ repeat, content, changes }: CalendarEvent, day: string): boolean =>
  repeat ? changes.has(day) || comesOn(repeat, content.start.slice(0, 10), day) : day === '';
