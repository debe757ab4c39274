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

/* The calendar's requests. They reject with an `AppRequestError`. The callers decide whether to retry. */

export const fetchCalendarConfig = (token: Token) => appRequest(calendarV1.config, token, CalendarConfig);

/** Dates have the form 2024-09-06. `to` is the first day after the range. */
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
 * Replies to an invitation. A reason is sent only when the user declines. With the same idempotency key, a repeated
 * request still counts as one reply.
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
 * For an existing event, leaves out the unchanged fields. The editor would damage those that it can't show, such as
 * formatted text or the link of an online meeting. The times are returned all together or not at all.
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
 * Saves a new or changed event. With the same idempotency key, a repeated request neither creates a second event nor
 * causes a conflict.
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
