import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import { answerOf, calendarOf } from './calendar';
import type { Answer, CalendarEvent, EventContent } from './events';
import { dayNumber, momentOf, weekdayOf } from './zonedTime';

function checkTimes({ allDay, start, end, zone }: EventContent): void {
  const isInOrder = allDay ? end >= start : momentOf(end, zone) > momentOf(start, zone);
  if (!isInOrder) refuse(422, 'invalid_times', 'The end must be after the start.');
}

/**
 * Returns how a series repeats after its first day was moved to `start`. A weekly series then repeats on the new
 * weekday. Fails for more complex series, for example with several weekdays.
 */
function movedRepeat({ repeat, content, changes }: CalendarEvent, start: string): CalendarEvent['repeat'] {
  if (!repeat || dayNumber(start) === dayNumber(content.start)) return repeat;
  if (repeat.week || changes.size > 0 || (repeat.weekdays?.length ?? 0) > 1) {
    return refuse(409, 'advanced_event', 'This series has days of its own. Change it in the full editor.');
  }
  return repeat.weekdays ? { ...repeat, weekdays: [weekdayOf(start)] } : repeat;
}

/** Changes one day of a series, or the whole event if `day` is empty. */
export function changeEvent(event: CalendarEvent, day: string, change: Partial<EventContent>): void {
  const before = { ...event.content, ...(day && event.changes.get(day)) };
  checkTimes({ ...before, ...change });
  if (day) event.changes.set(day, { ...event.changes.get(day), ...change });
  else {
    event.repeat = movedRepeat(event, change.start ?? event.content.start);
    event.content = { ...event.content, ...change };
  }
  event.revision += 1;
}

export function cancelEvent(event: CalendarEvent, day: string): void {
  if (day) event.changes.set(day, null);
  else event.isCancelled = true;
  event.revision += 1;
}

/** Saves a person's response to an event. A response to the whole series replaces their responses to single days. */
export function answerEvent(event: CalendarEvent, day: string, person: Person, answer: Answer): void {
  if (day) {
    event.answers.set(`${day} ${person.id}`, answer);
    return;
  }
  event.guests.set(person, answer);
  for (const key of event.answers.keys()) if (key.endsWith(` ${person.id}`)) event.answers.delete(key);
}

/** True when the person is invited and has not responded. */
export const hasNotResponded = (event: CalendarEvent, day: string, person: Person): boolean =>
  event.guests.has(person) && answerOf(event, day, person) === null;

export function eventOfTitle(company: Company, title: string): CalendarEvent {
  const event = [...calendarOf(company).events.values()].find(({ content }) => content.title === title);
  if (!event) throw new Error(`No event is called ${title}.`);
  return event;
}
