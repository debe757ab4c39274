import type { EventSeed } from '../CompanySeed';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';

export interface CalendarEvent {
  /** Of this one occurrence. */
  id: string;
  title: string;
  startsAt: number;
  endsAt: number;
  organizer: Person;
  attendees: Person[];
  joinUrl: string | null;
  location: string | null;
}

const DAY = 86_400_000;
const MINUTE = 60_000;

/** How far a zone's clock is ahead of the world's at a moment. */
function zoneOffset(zone: string, at: number): number {
  const parts = new Intl.DateTimeFormat('en', {
    timeZone: zone,
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
  }).formatToParts(at);
  const value = (type: string) => Number(parts.find((part) => part.type === type)?.value);
  const shown = Date.UTC(value('year'), value('month') - 1, value('day'), value('hour'), value('minute'));
  return shown - Math.floor(at / MINUTE) * MINUTE;
}

function startOn(day: number, clock: string, zone: string): number {
  const [hour = 0, minute = 0] = clock.split(':').map(Number);
  const shown = day + (hour * 60 + minute) * MINUTE;
  return shown - zoneOffset(zone, shown - zoneOffset(zone, shown));
}

function occurrence(company: Company, seed: EventSeed, place: number, day: number): CalendarEvent {
  const people = [...company.people.values()];
  const named = [seed.from, ...seed.with].map((key) => company.seed.people[key]?.email);
  const attendees = named.flatMap((email) => people.find((person) => person.email === email) ?? []);
  const startsAt = startOn(day, seed.at, company.seed.timeZone);
  const date = new Date(day).toISOString().slice(0, 10);
  return {
    id: `event-${place + 1}-${date}`,
    title: seed.title,
    startsAt,
    endsAt: startsAt + seed.minutes * MINUTE,
    organizer: attendees[0] as Person,
    attendees,
    joinUrl: seed.online ? `https://meet.acme.example/${place + 1}-${date}` : null,
    location: seed.location ?? null,
  };
}

/** The events of a person that touch a stretch of time, in order. */
export function eventsBetween(company: Company, person: Person, from: number, to: number): CalendarEvent[] {
  const events: CalendarEvent[] = [];
  const firstDay = Math.floor(from / DAY) * DAY - DAY;
  for (let day = firstDay; day <= to; day += DAY) {
    for (const [place, seed] of (company.seed.calendar ?? []).entries()) {
      if (!seed.weekdays.includes(new Date(day).getUTCDay())) continue;
      const event = occurrence(company, seed, place, day);
      if (event.endsAt > from && event.startsAt < to && event.attendees.includes(person)) events.push(event);
    }
  }
  return events.sort((one, other) => one.startsAt - other.startsAt);
}
