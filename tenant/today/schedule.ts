/*
 * Builds the schedule of the Today page for one user. `schedulePayload` determines the user's
 * current date, collects the occurrences of today and tomorrow from the chosen calendars, and adds
 * waiting invites and absent colleagues. Each occurrence goes through `eventPayload`, which adds
 * the user's answer and note to the common row. A failing calendar doesn't fail the whole answer:
 * it is skipped and listed under `degraded`.
 */
import {
  answerOf,
  calendarOf,
  occurrenceKey,
  occurrencesFor,
  type SourceId,
  sources,
  zoneOf,
} from '../calendar/calendar';
import { invitePayload, rowPayload, waitingInvites } from '../calendar/eventPayload';
import type { Occurrence } from '../calendar/events';
import { dateIn, plusDays } from '../calendar/zonedTime';
import type { Company } from '../company/Company';
import { avatarOf } from '../company/personPayload';
import type { Person } from '../company/records';
import { notesFor } from '../notepad/notes';
import { awayOn } from './leave';

/**
 * Formats in UTC because `Date.parse` reads a plain date as midnight UTC. In a zone west of it,
 * "2024-05-10" would become May 9.
 */
const dayAndMonth = new Intl.DateTimeFormat('en', { day: 'numeric', month: 'short', timeZone: 'UTC' });
/**
 * Limits only the list, not the total: 5 waiting invites give a total of 5 and 3 items.
 */
const SHOWN_INVITES = 3;
const SHOWN_AWAY = 5;

function eventPayload(company: Company, me: Person, occurrence: Occurrence) {
  const { event, day, joinUrl } = occurrence;
  const key = occurrenceKey(occurrence);
  // Only events of the company's own calendar can be answered here or have notes. For others, the
  // host, response and notes are null.
  const isOwn = event.source === 'native';
  // A deleted note is ignored, so `meeting_id` becomes null again after the deletion.
  const note = notesFor(company, me).find(({ calendarEventId, deletedAt }) => calendarEventId === key && !deletedAt);
  return {
    ...rowPayload(company, occurrence, me),
    join_url: joinUrl,
    host_name: isOwn ? event.organizer.name : null,
    response: isOwn ? (answerOf(event, day, me) ?? 'pending') : null,
    can_respond: isOwn && event.guests.has(me),
    notes:
      isOwn && !occurrence.allDay
        ? { calendar_event_id: key, calendar_provider: 'company', meeting_id: note?.id ?? null }
        : null,
  };
}

/**
 * Returns today's events. With `isConnected`, they come from the calendars that the user has connected, and otherwise
 * from the company's calendar.
 */
export function schedulePayload(company: Company, me: Person, isConnected: boolean) {
  const { rules, hasPrivateCalendar } = calendarOf(company);
  const zone = zoneOf(company, me);
  // Uses the user's zone: at 20:00 UTC, a user in Tokyo already sees the next day.
  const date = dateIn(company.now(), zone);
  const asked: SourceId[] = isConnected ? ['private', 'holidays'] : ['native'];
  const failing = asked.filter((source) => rules.failing.includes(source));
  // Collects one day's occurrences, starting at `from`, without those the user has declined. Runs
  // once for today and once for tomorrow.
  const on = (from: string) =>
    asked
      .filter((source) => !failing.includes(source))
      .flatMap((source) => occurrencesFor(company, me, source, { from, to: plusDays(from, 1), zone }))
      .filter(({ event, day }) => answerOf(event, day, me) !== 'no');
  const tomorrow = on(plusDays(date, 1)).find(({ allDay }) => !allDay);
  const invites = waitingInvites(company, me);
  // `awayOn` includes the last day of a leave, so someone whose leave ends today is listed, but
  // without an "until" label.
  const away = awayOn(company, date).filter(({ person }) => person !== me);
  return {
    date,
    time_zone: zone,
    connected: isConnected,
    events: on(date).map((each) => eventPayload(company, me, each)),
    next_day_first: tomorrow ? eventPayload(company, me, tomorrow) : null,
    invites: { total: invites.length, items: invites.slice(0, SHOWN_INVITES).map(invitePayload) },
    rsvp: { states: ['yes', 'maybe', 'no'], require_decline_reason: rules.needsDeclineReason },
    has_connected_calendar: hasPrivateCalendar,
    integrations_path: '/settings/calendars',
    web_path: '/apps/calendar',
    degraded: failing.map((source) => sources.find(({ id }) => id === source)?.label ?? source),
    team_out: {
      total: away.length,
      people: away.slice(0, SHOWN_AWAY).map(({ person, type, end }) => ({
        user_id: person.id,
        name: person.name,
        photo: avatarOf(company, person).url,
        label: end > date ? `until ${dayAndMonth.format(Date.parse(end))}` : null,
        leave_type: type.name,
      })),
    },
  };
}
