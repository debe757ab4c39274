import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import { leaveEvents } from '../today/leave';
import {
  type Answer,
  type CalendarEvent,
  type DateRange,
  type EventContent,
  hasDay,
  type Occurrence,
  occurrenceOn,
  occurrencesBetween,
  type Repeat,
} from './events';
import { seedEvents } from './seedEvents';
import { dateIn, plusDays } from './zonedTime';

/** The calendars that a user sees. Only the events in "native", the company's calendar, can be changed. */
export const sources = [
  { id: 'native', label: 'Work' },
  { id: 'private', label: 'Private' },
  { id: 'holidays', label: 'Public holidays' },
  { id: 'leave', label: 'Team leave' },
] as const;
export type SourceId = (typeof sources)[number]['id'];

/** Settings that tests can change. */
export interface CalendarRules {
  weekStart: string;
  /** The time zone for all users. Null when each user has their own. */
  timeZone: string | null;
  /**
   * Ids of the calendars for which the server simulates an error. For the calendars in `partial`, it returns only some
   * of the events.
   */
  failing: string[];
  partial: string[];
  needsDeclineReason: boolean;
  canCreate: boolean;
}

const FIRST_ID = 4001;

export const calendarOf = perCompany((company) => {
  const events = new Map<number, CalendarEvent>();
  for (const event of seedEvents(company)) events.set(FIRST_ID + events.size, { ...event, id: FIRST_ID + events.size });
  const rules: CalendarRules = {
    weekStart: 'monday',
    timeZone: null,
    failing: [],
    partial: [],
    needsDeclineReason: true,
    canCreate: true,
  };
  return { events, rules, defaultViews: new Map<Person, string>(), hasPrivateCalendar: true };
});

type Plan = Partial<EventContent> & Pick<EventContent, 'title' | 'allDay' | 'start' | 'end' | 'zone'>;

export function planEvent(
  company: Company,
  organizer: Person,
  guests: Person[],
  content: Plan,
  repeat: Repeat | null = null,
): CalendarEvent {
  const { events } = calendarOf(company);
  const event: CalendarEvent = {
    id: FIRST_ID + events.size,
    source: 'native',
    organizer,
    guests: new Map(guests.map((guest) => [guest, null])),
    content: { html: '', location: '', joinUrl: null, visibility: 'public', ...content },
    repeat,
    changes: new Map(),
    answers: new Map(),
    revision: 1,
    isCancelled: false,
  };
  events.set(event.id, event);
  return event;
}

export const zoneOf = (company: Company, person: Person): string =>
  calendarOf(company).rules.timeZone ?? person.timeZone;

const isIn = (event: CalendarEvent, person: Person): boolean =>
  event.source === 'holidays' || event.organizer === person || event.guests.has(person);

function eventsFor(company: Company, person: Person, source: string): CalendarEvent[] {
  if (source === 'leave') return leaveEvents(company, person);
  return [...calendarOf(company).events.values()].filter((event) => event.source === source && isIn(event, person));
}

export const occurrencesFor = (company: Company, person: Person, source: string, range: DateRange): Occurrence[] =>
  occurrencesBetween(eventsFor(company, person, source), range);

/**
 * Returns the user's meetings that overlap with a period, in order. Leaves out all-day events and declined meetings. If
 * the user has declined only a single day of a series, that day is still included.
 */
export function meetingsBetween(company: Company, person: Person, from: number, to: number): Occurrence[] {
  const zone = zoneOf(company, person);
  const range = { from: dateIn(from, zone), to: plusDays(dateIn(to, zone), 1), zone };
  return occurrencesFor(company, person, 'native', range).filter(
    ({ allDay, startsAt, endsAt, event }) =>
      !allDay && endsAt > from && startsAt < to && answerOf(event, '', person) !== 'no',
  );
}

/** Returns the id of an event, for example "4001", or of one day of a series: "4001:2026-03-16". */
export const occurrenceKey = ({ event, day }: Pick<Occurrence, 'event' | 'day'>): string =>
  day ? `${event.id}:${day}` : String(event.id);

/**
 * Returns the person's response for one day of a series, or for the whole series if `day` is empty. Null when the
 * person has not responded.
 */
export function answerOf({ answers, guests, organizer }: CalendarEvent, day: string, person: Person): Answer | null {
  if (organizer === person) return 'yes';
  return answers.get(`${day} ${person.id}`) ?? guests.get(person) ?? null;
}

export const peopleOf = ({ organizer, guests }: CalendarEvent): Person[] => [
  organizer,
  ...[...guests.keys()].filter((guest) => guest !== organizer),
];

/** Returns an event in the company's calendar on the given day. Fails if the user can't see it. */
export function findOccurrence(company: Company, person: Person, id: string | undefined, day = ''): Occurrence {
  const event = calendarOf(company).events.get(Number(id));
  const isThere = event?.source === 'native' && isIn(event, person) && (day === '' || hasDay(event, day));
  const found = isThere ? occurrenceOn(event, day) : null;
  return found ?? refuse(404, 'not_found', 'This event is no longer available.');
}
