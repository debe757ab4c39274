/*
 * Serves a person's calendar: its settings, the events in a range of days, details, invitations,
 * and the creation, change and cancellation of events. Handlers for an existing event first get
 * one occurrence from `findOccurrence`, then check whether the person may act on it, and then pass
 * the event and the day of the occurrence on. `textsOf`, `timesOf` and `changedTimes` translate
 * request fields into the fields of an event. Creating, changing and answering run inside
 * `handleOnce`.
 */
import { z } from 'zod';
import { calendarOf, findOccurrence, occurrencesFor, planEvent, sources, zoneOf } from '../calendar/calendar';
import { answerEvent, cancelEvent, changeEvent } from '../calendar/changeEvents';
import { detailPayload, invitePayload, isSource, rowPayload, waitingInvites } from '../calendar/eventPayload';
import type { Occurrence } from '../calendar/events';
import { dayNumber, isZone } from '../calendar/zonedTime';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { nonBlank, pageSize, text } from '../http/fields';
import { handleOnce } from '../http/handleOnce';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route } from '../http/route';
import { textToHtml } from '../notepad/htmlToText';
import { awayOn } from '../today/leave';

const MOST_DAYS = 100;
const MOST_PEOPLE = 20;

const declineReasons = [
  ['conflict', 'I have another meeting'],
  ['away', 'I am away'],
  ['not_needed', 'I am not needed'],
  ['other', 'Another reason'],
];

const view = z.enum(['week', 'month', 'day', 'agenda']);
/**
 * Local time to the minute without an offset, for example 2030-05-06T09:30. The zone comes
 * separately in `tz`.
 */
const localTime = text.regex(/^\d{4}-\d\d-\d\dT\d\d:\d\d$/);
/**
 * Names one occurrence of an event by its date. An empty text is accepted as well as a missing
 * field.
 */
const day = z.union([z.iso.date(), z.literal('')]).optional();
const surface = z.literal('desktop').optional();

/**
 * Both pairs of times are optional here, because `all_day` decides which pair counts. `timesOf`
 * checks that this pair is there.
 */
const eventRules = z.strictObject({
  title: nonBlank.max(250),
  description_rich: text.optional(),
  tz: text.refine(isZone),
  all_day: z.boolean(),
  start_local: z.iso.date().optional(),
  end_local: z.iso.date().optional(),
  start_at_local: localTime.optional(),
  end_at_local: localTime.optional(),
  location_mode: z.literal('physical').optional(),
  location_physical: text.optional(),
  visibility: text,
});
/** Fields that are missing in a request stay unchanged in the event. */
const eventChange = eventRules.partial();
type EventBody = z.output<typeof eventRules>;
type EventChange = z.output<typeof eventChange>;

/** Converts a text to HTML, with a line break between two paragraphs. */
const richText = (given: string) => (given ? textToHtml(given).replaceAll('</p><p>', '</p>\n<p>') : '');

/**
 * Whole-day events use the two dates, others the two local times. The other pair is ignored: with
 * `all_day` true and just `start_at_local` and `end_at_local` given, the request is refused with a
 * 422.
 */
function timesOf(body: EventChange & Pick<EventBody, 'tz' | 'all_day'>) {
  const start = body.all_day ? body.start_local : body.start_at_local;
  const end = body.all_day ? body.end_local : body.end_at_local;
  if (!start || !end) return refuse(422, 'invalid_times', 'This event needs a start and an end.');
  return { allDay: body.all_day, start, end, zone: body.tz };
}

/**
 * Returns the new start and end of an event. Empty when the request doesn't contain both `tz` and `all_day`, which are
 * needed to read the times.
 */
const changedTimes = ({ tz, all_day: allDay, ...body }: EventChange) =>
  tz !== undefined && allDay !== undefined ? timesOf({ ...body, tz, all_day: allDay }) : {};

/**
 * Leaves out the key of a missing field instead of setting it to undefined, so a change carries
 * just what was sent. An empty text isn't missing: an empty `description_rich` gives an empty
 * `html` and so clears the description.
 */
function textsOf(body: EventChange) {
  return {
    ...(body.title !== undefined && { title: body.title }),
    ...(body.visibility !== undefined && { visibility: body.visibility }),
    ...(body.description_rich !== undefined && { html: richText(body.description_rich) }),
    ...(body.location_physical !== undefined && { location: body.location_physical.trim() }),
    // When the user enters a location, the event is no longer an online meeting.
    ...(body.location_mode && { joinUrl: null }),
  };
}

/**
 * Must run before an event is changed or cancelled. The client sends back the revision it has
 * seen, as a text. If the event has another one by now, the 409 keeps the client from overwriting
 * a change it doesn't know about.
 */
function checkRevision({ event }: Occurrence, me: Person, revision: string): void {
  if (event.organizer !== me) refuse(403, 'forbidden', 'Only who has planned this event may change it.');
  if (revision !== String(event.revision)) {
    refuse(409, 'stale_event', 'Somebody has changed this event meanwhile.');
  }
}

/** Returns a warning for the organizer about guests who are on leave. */
function warningFor(company: Company, guests: Iterable<Person>, date: string): string {
  // Starts from the people who are away on the date and keeps those who are guests. When nobody
  // remains, the warning is an empty text.
  const away = awayOn(company, date).filter(({ person }) => [...guests].includes(person));
  return away.map(({ person }) => `${person.name} is away on that day.`).join(' ');
}

export const calendar = [
  route('GET /api/v1/calendar/config', {}, ({ company, me }) => {
    // The view is "week" until the person has stored another one through the preferences route.
    const { rules, defaultViews } = calendarOf(company);
    return {
      version: 1,
      time_zone: zoneOf(company, me),
      week_start: rules.weekStart,
      default_view: defaultViews.get(me) ?? 'week',
      narrow_view: 'agenda',
      sources,
      refresh_interval: 60,
      pending_invites_enabled: true,
      can_create: rules.canCreate,
      rsvp: {
        states: ['yes', 'maybe', 'no'],
        require_decline_reason: rules.needsDeclineReason,
        decline_reasons: declineReasons,
        allow_comment: true,
      },
      visibility: ['public', 'private'],
      web_path: '/apps/calendar',
      create_path: '/apps/calendar/events/new',
      integrations_path: '/settings/calendars',
    };
  }),

  route(
    'GET /api/v1/calendar/range',
    { query: z.strictObject({ source: text, from: z.iso.date(), to: z.iso.date() }) },
    ({ company, me, query: { source, from, to } }) => {
      const { rules } = calendarOf(company);
      if (!isSource(source)) return refuse(404, 'not_found', 'There is no such calendar.');
      // ISO dates sort as texts in the order of the calendar, so `<=` works on them. From
      // 2030-01-01, the last accepted `to` is 2030-04-11, which is 100 days later. An equal or
      // earlier `to` is refused.
      if (to <= from || dayNumber(to) - dayNumber(from) > MOST_DAYS) {
        return refuse(422, 'invalid_range', 'Ask for one to a hundred days.');
      }
      const common = { source, generated_at: isoTime(company.now()) };
      // A failing source is reported inside a normal response, with `status` and `complete`, and
      // not as an HTTP error. The check comes before the events are collected.
      if (rules.failing.includes(source)) return { ...common, events: [], status: 'error', complete: false };
      const rows = occurrencesFor(company, me, source, { from, to, zone: zoneOf(company, me) }).map((each) =>
        rowPayload(company, each, me),
      );
      // A partial source leaves out every second row: of five rows, the first, third and fifth are
      // sent. `complete: false` tells the client that some are missing.
      return rules.partial.includes(source)
        ? { ...common, events: rows.filter((_, place) => place % 2 === 0), status: 'partial', complete: false }
        : { ...common, events: rows, status: 'ready', complete: true };
    },
  ),

  route('GET /api/v1/calendar/events/:event/desktop_detail', {}, ({ company, me, params }) => ({
    event: detailPayload(company, findOccurrence(company, me, params.event), me),
  })),

  route('GET /api/v1/calendar/events/:event/occurrences/:day', {}, ({ company, me, params }) => ({
    event: detailPayload(company, findOccurrence(company, me, params.event, params.day), me),
  })),

  route('GET /api/v1/calendar/people', { query: z.strictObject({ q: text }) }, ({ company, me, query }) => {
    // Name and email are searched as one text, so a part of either is enough. A blank search finds
    // everybody except the person asking and people with a `refusal`, cut to the first 20.
    const words = query.q.trim().toLowerCase();
    const found = [...company.people.values()].filter(
      (person) => person !== me && !person.refusal && `${person.name} ${person.email}`.toLowerCase().includes(words),
    );
    return { people: found.slice(0, MOST_PEOPLE).map(({ id, name }) => ({ id: String(id), name })) };
  }),

  route(
    'GET /api/v1/calendar/pending_invites',
    { query: z.strictObject({ limit: pageSize.default(30), cursor: text.default('') }) },
    ({ company, me, query }) => {
      // The cursor is the position of the first row, as a text. An empty or unreadable one starts
      // at 0. With 70 invitations and a limit of 30, the cursors are "30" and "60", and the third
      // page has ten rows and an empty cursor, which ends the list.
      const first = Number(query.cursor) || 0;
      const waiting = waitingInvites(company, me);
      const next = first + query.limit;
      return {
        rows: waiting.slice(first, next).map(invitePayload),
        next_cursor: next < waiting.length ? String(next) : '',
      };
    },
  ),

  route(
    'POST /api/v1/calendar/events/:event/rsvps',
    {
      body: z.strictObject({
        state: z.enum(['yes', 'maybe', 'no']),
        comment: text.max(500),
        decline_reason_key: text,
        occurrence_id: day,
      }),
    },
    (call) =>
      handleOnce(call, () => {
        const { company, me, params, body } = call;
        const occurrence = findOccurrence(company, me, params.event, body.occurrence_id);
        const { event } = occurrence;
        // Just guests can answer, so an organizer who isn't among the guests is refused too.
        if (!event.guests.has(me)) return refuse(403, 'forbidden', 'You are not invited to this event.');
        const { needsDeclineReason } = calendarOf(company).rules;
        // A reason is needed just for "no", and just when the rules of the company ask for one.
        if (needsDeclineReason && body.state === 'no' && !body.decline_reason_key) {
          return refuse(422, 'reason_required', 'Please choose why you can’t come.');
        }
        // Uses the day of the occurrence that was found, because `occurrence_id` may be empty or
        // missing in the request.
        answerEvent(event, occurrence.day, me, body.state);
        return { event_id: event.id, occurrence_id: occurrence.day, response: body.state };
      }),
  ),

  route(
    'POST /api/v1/calendar/events',
    { query: z.strictObject({ surface }), body: eventRules.extend({ invitee_ids: z.array(text).default([]) }) },
    (call) =>
      handleOnce(call, () => {
        const { company, me, body } = call;
        if (!calendarOf(company).rules.canCreate) return refuse(403, 'forbidden', 'You can’t create events.');
        // Ids that belong to nobody are dropped silently: `get` gives undefined for them, and
        // `flatMap` removes the empty array put in its place.
        const guests = body.invitee_ids.flatMap((id) => company.people.get(Number(id)) ?? []);
        // `textsOf` also serves partial changes and therefore returns an optional title. Setting
        // it again here makes it a required field.
        const event = planEvent(company, me, guests, { ...textsOf(body), ...timesOf(body), title: body.title });
        // The first ten characters are the date both for whole days and for local times:
        // 2030-05-06T09:30 gives 2030-05-06.
        const warning = warningFor(company, guests, event.content.start.slice(0, 10));
        return new Reply(201, {
          event: detailPayload(company, findOccurrence(company, me, String(event.id)), me),
          warning,
        });
      }),
  ),

  route(
    'PATCH /api/v1/calendar/events/:event',
    { query: z.strictObject({ surface }), body: eventChange.extend({ revision: text, occurrence_id: day }) },
    (call) =>
      handleOnce(call, () => {
        const { company, me, params, body } = call;
        const occurrence = findOccurrence(company, me, params.event, body.occurrence_id);
        // Comes before `changeEvent`, so a refused request leaves the event untouched.
        checkRevision(occurrence, me, body.revision);
        // Times change just when the request has both `tz` and `all_day`. Otherwise `changedTimes`
        // adds no fields.
        changeEvent(occurrence.event, occurrence.day, { ...textsOf(body), ...changedTimes(body) });
        // Looks the occurrence up again, because the one above was found before the change.
        const changed = findOccurrence(company, me, params.event, occurrence.day);
        return { event: detailPayload(company, changed, me), warning: '' };
      }),
  ),

  route(
    'DELETE /api/v1/calendar/events/:event',
    { query: z.strictObject({ surface, revision: text, occurrence_id: day }) },
    ({ company, me, params, query }) => {
      const occurrence = findOccurrence(company, me, params.event, query.occurrence_id);
      // The same check as for changes, but the revision arrives in the query here.
      checkRevision(occurrence, me, query.revision);
      cancelEvent(occurrence.event, occurrence.day);
      return { meeting_warning: '' };
    },
  ),

  route(
    'PATCH /api/v1/calendar/preferences',
    { body: z.strictObject({ view_desktop_default: view }) },
    ({ company, me, body }) => {
      // Stored for each person. The config route returns it as `default_view`.
      calendarOf(company).defaultViews.set(me, body.view_desktop_default);
      return body;
    },
  ),
];
