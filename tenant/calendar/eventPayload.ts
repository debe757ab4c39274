import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { answerOf, occurrenceKey, occurrencesFor, type SourceId, sources, zoneOf } from './calendar';
import { hasNotResponded } from './changeEvents';
import type { Occurrence } from './events';
import { dateIn, plusDays, timeWithOffset } from './zonedTime';

const labelOf = (source: string) => sources.find(({ id }) => id === source)?.label ?? source;

const webPathOf = ({ event, day }: Pick<Occurrence, 'event' | 'day'>): string =>
  `/apps/calendar/events/${event.id}${day && `?occurrence_id=${day}`}`;

/** All-day events are sent as dates. `end` is the day after the event's last day. */
const timesOf = ({ allDay, start, end, startsAt, endsAt }: Occurrence, zone: string) =>
  allDay
    ? { start, end: plusDays(end, 1), all_day: true }
    : { start: timeWithOffset(startsAt, zone), end: timeWithOffset(endsAt, zone), all_day: false };

/** One entry in the client's calendar. Clients can load details only for events in the company's calendar. */
export function rowPayload(company: Company, occurrence: Occurrence, me: Person) {
  const { event, day, title, location, zone } = occurrence;
  const isOwn = event.source === 'native';
  return {
    key: `${event.source}:${occurrenceKey(occurrence)}`,
    event_id: isOwn ? String(event.id) : null,
    occurrence_id: isOwn && day ? day : null,
    title,
    // The times of external calendars can be in any time zone. To simulate this, the private calendar uses UTC.
    ...timesOf(occurrence, event.source === 'private' ? 'UTC' : zoneOf(company, me)),
    time_zone: zone,
    source: event.source,
    source_label: labelOf(event.source),
    location: location || null,
    web_path: isOwn ? webPathOf(occurrence) : null,
    external_url: event.source === 'private' ? `https://calendar.example/event/${event.id}` : null,
  };
}

export function detailPayload(company: Company, occurrence: Occurrence, me: Person) {
  const { event, day, title, html, location, joinUrl, visibility, zone } = occurrence;
  const isMine = event.organizer === me;
  const isOver = occurrence.endsAt <= company.now();
  return {
    id: event.id,
    title,
    occurrence_id: day,
    recurring: event.repeat !== null,
    cancelled: false,
    revision: String(event.revision),
    ...timesOf(occurrence, zone),
    time_zone: zone,
    response: answerOf(event, day, me) ?? 'pending',
    can_respond: !isMine && !isOver,
    can_edit: isMine,
    can_cancel: isMine && !isOver,
    can_edit_in_browser: isMine,
    can_view_attendees: event.guests.size > 0,
    edit_path: `/apps/calendar/events/${event.id}/edit`,
    web_path: webPathOf(occurrence),
    rsvp_scopes: day ? ['occurrence', 'series'] : ['series'],
    location_physical: location,
    location_virtual_link: joinUrl ?? '',
    description_rich: html,
    host: { id: event.organizer.id, name: event.organizer.name },
    visibility,
  };
}

/** An invitation to which the user has not responded. For a series, it contains the next occurrence. */
export const invitePayload = (occurrence: Occurrence) => ({
  id: occurrenceKey(occurrence),
  event_id: occurrence.event.id,
  occurrence_id: occurrence.day || null,
  title: occurrence.title,
  start_utc: occurrence.allDay ? occurrence.start : isoTime(occurrence.startsAt),
  end_utc: occurrence.allDay ? plusDays(occurrence.end, 1) : isoTime(occurrence.endsAt),
  all_day: occurrence.allDay,
  join_url: occurrence.joinUrl,
  rsvp_state: 'pending',
  url: webPathOf(occurrence),
  host: { id: occurrence.event.organizer.id, name: occurrence.event.organizer.name },
  host_name: occurrence.event.organizer.name,
});

const ASKED_DAYS_AHEAD = 90;

/**
 * Returns the invitations of the next `ASKED_DAYS_AHEAD` days to which the user has not responded, the earliest first.
 * A series appears only once.
 */
export function waitingInvites(company: Company, me: Person): Occurrence[] {
  const zone = zoneOf(company, me);
  const from = dateIn(company.now(), zone);
  const coming = occurrencesFor(company, me, 'native', { from, to: plusDays(from, ASKED_DAYS_AHEAD), zone });
  const seen = new Set<number>();
  return coming.filter(({ event, day, endsAt }) => {
    if (seen.has(event.id) || endsAt <= company.now() || !hasNotResponded(event, day, me)) return false;
    seen.add(event.id);
    return true;
  });
}

export const isSource = (source: string): source is SourceId => sources.some(({ id }) => id === source);
