import { z } from 'zod';
import { anyObjectSchema } from '../home/homeSchemas';
import { appRequest } from '../server/appRequest';
import type { Token } from '../server/chatService/serviceAnswers';
import { calendarV1 } from '../server/endpoints/calendarV1';
import type { Id } from '../server/endpoints/pathParts';
import {
  CalendarConfig,
  CalendarEventDetail,
  CalendarPeopleAnswer,
  CalendarRangeAnswer,
  type CalendarViewName,
} from './calendarSchemas';
import type { EventDraft } from './event/eventDraft';
import { draftOfDetail } from './event/eventDraftRules';

/* The requests of the calendar. Each rejects with an `AppRequestError`, and is made once. */

export const fetchCalendarConfig = (token: Token) => appRequest(calendarV1.config, token, CalendarConfig);

/** Dates are written as year, month and day joined by hyphens; `to` is the day after the last. */
export const fetchCalendarRange = (token: Token, source: string, from: string, to: string) =>
  appRequest(calendarV1.range(source, from, to), token, CalendarRangeAnswer);

export async function fetchCalendarEventDetail(token: Token, eventId: Id, occurrenceId?: Id | null) {
  const path = calendarV1.detail(eventId, occurrenceId ?? undefined);
  const { event } = await appRequest(path, token, z.object({ event: CalendarEventDetail }));
  return event;
}

export const searchCalendarPeople = (token: Token, query: string) =>
  appRequest(calendarV1.people(query), token, CalendarPeopleAnswer);

export const fetchPendingInvites = (token: Token, cursor = '') =>
  appRequest(calendarV1.pending(cursor), token, anyObjectSchema);

/**
 * Of a series the one occurrence or all of it, as `scope` says. A reason belongs to a "no" alone. Like a saved event it is
 * taken once, however often it is sent with the same key.
 */
export const replyToCalendarEvent = (
  token: Token,
  { id, occurrence_id: occurrenceId }: CalendarEventDetail,
  state: string,
  scope: 'occurrence' | 'series',
  comment: string,
  reasonKey: string,
  idempotencyKey?: string,
) => {
  const reply = {
    state,
    comment,
    decline_reason_key: state === 'no' ? reasonKey : '',
    ...(scope === 'occurrence' && { occurrence_id: occurrenceId }),
  };
  return appRequest(calendarV1.rsvp(id), token, anyObjectSchema, 'post', reply, idempotencyKey);
};

/**
 * Of an event that there is, only what the person has changed is sent: the rest stays as it is, also what the server didn't
 * tell or the editor can't show, as the formatting of a text or the link of an online meeting.
 */
function eventBody(draft: EventDraft, existing: CalendarEventDetail | null) {
  const before = existing && draftOfDetail(existing, draft.timeZone);
  const isChanged = (...fields: (keyof EventDraft)[]) => !before || fields.some((name) => draft[name] !== before[name]);
  const { title, description, start, end, location, visibility } = draft;
  return {
    ...(isChanged('title') && { title }),
    ...(isChanged('description') && { description_rich: description }),
    ...(isChanged('timeZone', 'allDay', 'start', 'end') && {
      tz: draft.timeZone,
      all_day: draft.allDay,
      ...(draft.allDay ? { start_local: start, end_local: end } : { start_at_local: start, end_at_local: end }),
    }),
    ...(isChanged('location') && { location_mode: 'physical', location_physical: location }),
    ...(isChanged('visibility') && { visibility }),
    ...(existing
      ? { revision: existing.revision, occurrence_id: existing.occurrence_id }
      : { invitee_ids: draft.inviteeIds }),
  };
}

const DESKTOP = '?surface=desktop';

/**
 * A new event is made once, however often it is sent with the same key; a change is made once too, which would else be taken
 * for one of an event that somebody has changed meanwhile.
 */
export function saveCalendarEvent(
  token: Token,
  draft: EventDraft,
  existing: CalendarEventDetail | null,
  idempotencyKey: string,
) {
  const body = eventBody(draft, existing);
  const path = calendarV1.events(existing?.id) + DESKTOP;
  return appRequest(path, token, anyObjectSchema, existing ? 'patch' : 'post', body, idempotencyKey);
}

export function cancelCalendarEvent(token: Token, event: CalendarEventDetail): Promise<unknown> {
  const [revision, occurrence] = [event.revision, event.occurrence_id].map(encodeURIComponent);
  const query = `${DESKTOP}&revision=${revision}&occurrence_id=${occurrence}`;
  return appRequest(calendarV1.events(event.id) + query, token, z.unknown(), 'delete');
}

export const saveCalendarDefaultView = (token: Token, view: CalendarViewName) =>
  appRequest(calendarV1.preferences, token, anyObjectSchema, 'patch', { view_desktop_default: view });
