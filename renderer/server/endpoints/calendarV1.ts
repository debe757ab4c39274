/*
 * Builds the request paths of the calendar API. Values from callers go through `encode`, so a
 * slash or an ampersand in an ID or a search text can't change the structure of the URL.
 */
import { encode, type Id } from './pathParts';

const event = (id: Id) => `/api/v1/calendar/events/${encode(id)}`;

export const calendarV1 = {
  config: '/api/v1/calendar/config',
  range: (source: Id, from: Id, to: Id) =>
    `/api/v1/calendar/range?source=${encode(source)}&from=${encode(from)}&to=${encode(to)}`,
  // `detail(5)` gives `/api/v1/calendar/events/5/desktop_detail`, and `detail(5, 2)` gives
  // `/api/v1/calendar/events/5/occurrences/2`.
  detail: (eventId: Id, occurrenceId?: Id) =>
    occurrenceId ? `${event(eventId)}/occurrences/${encode(occurrenceId)}` : `${event(eventId)}/desktop_detail`,
  people: (query: string) => `/api/v1/calendar/people?q=${encode(query)}`,
  pending: (cursor = '') => `/api/v1/calendar/pending_invites?limit=30&cursor=${encode(cursor)}`,
  rsvp: (eventId: Id) => `${event(eventId)}/rsvps`,
  events: (eventId?: Id) => (eventId ? event(eventId) : '/api/v1/calendar/events'),
  preferences: '/api/v1/calendar/preferences',
} as const;
