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
  /** Tells rows apart. */
  key: text,
  /** Missing for events of other calendars: those have only a page of their own. */
  event_id: nullishText,
  /** Of a series. */
  occurrence_id: nullishText,
  title: text,
  /** A time with its offset; of an all-day event the date. */
  start: text,
  /** Of an all-day event the day after its last. */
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
  /** In which the calendar shows and creates events. */
  time_zone: text,
  /** A weekday's English name in small letters; anything else means Monday. */
  week_start: text,
  default_view: CalendarViewName,
  /** In place of a week or a month where there is little room. */
  narrow_view: CalendarViewName,
  sources: listOf(z.object({ id: text, label: text })),
  /** Seconds after which a range counts as old. */
  refresh_interval: number,
  pending_invites_enabled: flag,
  can_create: flag,
  rsvp: z.object({
    states: textList,
    require_decline_reason: flag,
    /** Keys with their labels. */
    decline_reasons: listOf(z.tuple([text, text])),
    allow_comment: flag,
  }),
  /** What the editor offers; the first goes without saying. */
  visibility: textList,
  web_path: text,
  create_path: text,
  integrations_path: text,
});
export type CalendarConfig = z.infer<typeof CalendarConfig>;

/** The events of one source between two dates. */
export const CalendarRangeAnswer = z.object({
  source: text,
  events: mainListOf(CalendarEventRow),
  /** "error": the source can't be read now. */
  status: z.enum(['ready', 'partial', 'error']),
  /** False when some events may be missing. */
  complete: flag,
  generated_at: text,
});
export type CalendarRangeAnswer = z.infer<typeof CalendarRangeAnswer>;

/** One event or occurrence. The server tells more of it, which `looseFields.ts` reads. */
export const CalendarEventDetail = z.looseObject({
  id: numberOrText,
  title: text,
  /** Empty when the event is no series. */
  occurrence_id: text,
  recurring: flag,
  cancelled: flag,
  /** Goes back with every change, so that the server notices what somebody else changed. */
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
  /** "occurrence", "series". */
  rsvp_scopes: textList,
});
export type CalendarEventDetail = z.infer<typeof CalendarEventDetail>;

export const CalendarPeopleAnswer = z.object({ people: listOf(z.object({ id: text, name: text })) });
