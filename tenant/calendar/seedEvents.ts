/*
 * Turns the calendar entries of a company's seed into events that are dated relative to today.
 * firstDay chooses where an event begins and seedEvents fills in the event. changesOf comes last,
 * because it looks up the coming occurrences of the event that was just built.
 */
import type { EventSeed } from '../CompanySeed';
import type { Company } from '../company/Company';
import { seedPerson } from '../company/seedPerson';
import { type CalendarEvent, nextDays, occursOn, type Repeat } from './events';
import { dateIn, plusDays, plusMinutes } from './zonedTime';

const BEGAN_DAYS_AGO = 183;

const joinAddress = (title: string): string =>
  `https://meet.acme.example/${title.toLowerCase().replace(/[^a-z0-9]+/g, '-')}`;

function firstDay({ on, day, repeat }: EventSeed, today: string): string {
  // `on` holds a month and a day, which are placed in the previous year: if today is 2026-05-10,
  // "03-14" becomes 2025-03-14.
  if (on) return `${Number(today.slice(0, 4)) - 1}-${on}`;
  const begin = plusDays(today, day ?? (repeat ? -BEGAN_DAYS_AGO : 0));
  if (!repeat?.weekdays) return begin;
  // The calculated start can fall on a weekday that the event doesn't repeat on, so it moves
  // forward until it is itself an occurrence.
  let first = begin;
  while (!occursOn(repeat as Repeat, first, first)) first = plusDays(first, 1);
  return first;
}

function changesOf(seed: EventSeed, event: CalendarEvent, today: string): CalendarEvent['changes'] {
  const places = Object.entries(seed.changes ?? {});
  const days = places.length ? nextDays(event, today, 60) : [];
  const changes: CalendarEvent['changes'] = new Map();
  // Each key is a position in `days`, so "0" is the first day that nextDays returned. A position
  // without a day is skipped.
  for (const [place, change] of places) {
    const day = days[Number(place)];
    if (!day) continue;
    if (change === 'cancelled') {
      changes.set(day, null);
      continue;
    }
    const { at = event.content.start.slice(11), moveDays = 0, ...other } = change;
    const start = `${plusDays(day, moveDays)}T${at}`;
    // A moved occurrence stays filed under its original day. Only its start and end carry the new
    // date.
    changes.set(day, { ...other, start, end: plusMinutes(start, seed.minutes ?? 0) });
  }
  return changes;
}

export function seedEvents(company: Company): CalendarEvent[] {
  const { seed } = company;
  const [me] = company.people.values();
  const find = (key: string) => seedPerson(company, key);
  return (seed.calendar ?? []).map((each) => {
    const zone = each.zone ?? seed.timeZone;
    const today = dateIn(company.now(), zone);
    const day = firstDay(each, today);
    const start = each.at ? `${day}T${each.at}` : day;
    // An all-day event ends on its last day, not on the day after: 3 days from 2026-03-02 end on
    // 2026-03-04.
    const event: CalendarEvent = {
      id: 0,
      source: each.source ?? 'native',
      organizer: find(each.from),
      guests: new Map((each.with ?? []).map((key) => [find(key), each.isOpen && find(key) === me ? null : 'yes'])),
      content: {
        title: each.title,
        html: each.html ?? '',
        location: each.location ?? '',
        joinUrl: each.online ? joinAddress(each.title) : null,
        visibility: 'public',
        allDay: !each.at,
        start,
        end: each.at ? plusMinutes(start, each.minutes ?? 30) : plusDays(start, (each.days ?? 1) - 1),
        zone,
      },
      repeat: each.repeat ?? null,
      changes: new Map(),
      answers: new Map(),
      revision: 1,
      isCancelled: false,
    };
    event.changes = changesOf(each, event, today);
    return event;
  });
}
