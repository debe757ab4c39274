import { z } from 'zod';
import {
  flag,
  listOf,
  mainListOf,
  nullishText,
  number,
  numberOrText,
  text,
  textList,
} from '../server/apiSchemas/schemaParts';

export const CalendarViewName = z.enum(['week', 'month', 'day', 'agenda']);
export type CalendarViewName = z.infer<typeof CalendarViewName>;

export const CalendarEventRow = z.object({
  key: text,
  /** Needed to load the details of the event. Missing for events that aren't in the company's calendar. */
  event_id: nullishText,
  /** Missing for events that don't belong to a series. */
  occurrence_id: nullishText,
  title: text,
  /** A time with its UTC offset, or the date of an all-day event. */
  start: text,
  /** For all-day events, this is the day after the last day. */
  end: text,
  all_day: flag,
  time_zone: nullishText,
  source: text,
  source_label: nullishText,
  location: nullishText,
  web_path: nullishText,
  external_url: nullishText,
});
export type CalendarEventRow = z.infer<typeof CalendarEventRow>;

export const CalendarConfig = z.object({
  version: z.literal(1),
  /** The time zone in which events are shown and created. */
  time_zone: text,
  /** English name of a weekday in lower case. Any other value means Monday. */
  week_start: text,
  default_view: CalendarViewName,
  /** The view that replaces the week and month views in narrow windows. */
  narrow_view: CalendarViewName,
  sources: listOf(z.object({ id: text, label: text })),
  /** Seconds after which the events of a date range are loaded again. */
  refresh_interval: number,
  pending_invites_enabled: flag,
  can_create: flag,
  rsvp: z.object({
    states: textList,
    require_decline_reason: flag,
    /** Reasons for declining an invitation. Each is a pair of its key and its label. */
    decline_reasons: listOf(z.tuple([text, text])),
    allow_comment: flag,
  }),
  /** The visibilities that the editor offers for an event. The first is the default. */
  visibility: textList,
  web_path: text,
  create_path: text,
  integrations_path: text,
});
export type CalendarConfig = z.infer<typeof CalendarConfig>;

/** The events of one source between two dates. A source is one of the user's calendars. */
export const CalendarRangeAnswer = z.object({
  source: text,
  events: mainListOf(CalendarEventRow),
  /** "error" means that the calendar can't be read at the moment. */
  status: z.enum(['ready', 'partial', 'error']),
  /** False when some events may be missing. */
  complete: flag,
  generated_at: text,
});
export type CalendarRangeAnswer = z.infer<typeof CalendarRangeAnswer>;

/** An event, or one occurrence of a series. The server sends more fields, which are read with `looseFields.ts`. */
export const CalendarEventDetail = z.looseObject({
  id: numberOrText,
  title: text,
  /** Empty when the event doesn't belong to a series. */
  occurrence_id: text,
  recurring: flag,
  cancelled: flag,
  /** The version of the event. It is sent back with every change, so that the server can detect changes by others. */
  revision: text,
  start: text,
  end: text,
  all_day: flag,
  response: text,
  can_respond: flag,
  can_edit: flag,
  can_cancel: flag,
  can_edit_in_browser: flag,
  can_view_attendees: flag,
  edit_path: text,
  web_path: text,
  /** What a reply to an invitation can apply to: "occurrence", "series" or both. */
  rsvp_scopes: textList,
});
export type CalendarEventDetail = z.infer<typeof CalendarEventDetail>;

export const CalendarPeopleAnswer = z.object({ people: listOf(z.object({ id: text, name: text })) });
