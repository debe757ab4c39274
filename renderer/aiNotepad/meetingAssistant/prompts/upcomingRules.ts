import { clamp } from '../../../../common/clamp';
import { isRecord } from '../../../../common/isRecord';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';

export interface NextMeeting {
  meeting: UpcomingMeeting;
  title: string;
  startsInSeconds: number;
  inProgress: boolean;
}

function toNext(meeting: UpcomingMeeting, now: number): NextMeeting | null {
  const title = meeting.title?.trim();
  if (!title || meeting.meeting_id != null) return null;
  const startsAt = Date.parse(meeting.starts_at ?? '');
  const seconds = Number.isNaN(startsAt) ? (meeting.starts_in_seconds ?? Number.NaN) : (startsAt - now) / 1000;
  const startsInSeconds = Math.round(seconds);
  // An invalid end date becomes NaN, which is never less than `now`, so such a meeting doesn't count as over.
  if (!Number.isFinite(startsInSeconds) || Date.parse(meeting.ends_at ?? '') < now) return null;
  return { meeting, title, startsInSeconds, inProgress: meeting.in_progress === true || startsInSeconds <= 0 };
}

/** Returns the running meeting, or else the one that begins next. Meetings that already have notes are skipped. */
export function pickNextMeeting(meetings: readonly UpcomingMeeting[], now: number = Date.now()): NextMeeting | null {
  return (
    meetings
      .map((meeting) => toNext(meeting, now))
      .filter((next) => next !== null)
      .sort(
        (one, other) =>
          Number(other.inProgress) - Number(one.inProgress) || one.startsInSeconds - other.startsInSeconds,
      )[0] ?? null
  );
}

const PROMPT_AHEAD_SECONDS = 3600;

/**
 * Returns the meeting of which the user can take notes: it is running or begins within the hour. Meetings in
 * `takenEventIds` are skipped.
 */
export function pickPromptMeeting(
  meetings: readonly UpcomingMeeting[],
  takenEventIds: readonly string[] = [],
  now: number = Date.now(),
): NextMeeting | null {
  const free = meetings.filter(({ calendar_event_id: id }) => !id || !takenEventIds.includes(id));
  const next = pickNextMeeting(free, now);
  return next && (next.inProgress || next.startsInSeconds <= PROMPT_AHEAD_SECONDS) ? next : null;
}

/** Returns the number of attendees, including those without a name. Null when the calendar doesn't say. */
export function attendeeCount({ attendee_count: value }: UpcomingMeeting): number | null {
  const count = typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) : Number.NaN;
  return Number.isFinite(count) && count >= 0 ? Math.floor(count) : null;
}

/** Null when the calendar has no list of attendees. */
export function namedAttendees({ attendees }: UpcomingMeeting): Array<{ name: string; userId: string }> | null {
  if (!Array.isArray(attendees)) return null;
  return attendees
    .filter(isRecord)
    .map(({ name, user_id }) => ({ name: typeof name === 'string' ? name.trim() : '', userId: String(user_id ?? '') }))
    .filter(({ name }) => name);
}

/** False for an event with a single attendee, such as blocked time, of which nobody takes notes. */
export const isGroupMeeting = (meeting: UpcomingMeeting): boolean =>
  (attendeeCount(meeting) ?? namedAttendees(meeting)?.length ?? 2) >= 2;

export const joinUrlOf = ({ join_url: url }: UpcomingMeeting): string | null =>
  typeof url === 'string' && /^https?:\/\//i.test(url.trim()) ? url.trim() : null;

export function promptTimeText(isInProgress: boolean, seconds: number): string {
  if (isInProgress || seconds <= 0) return translator.__('ai_notepad_prompt_now');
  const minutes = Math.max(1, Math.round(seconds / 60));
  if (minutes === 1) return translator.__('ai_notepad_prompt_starts_in_one');
  return fillTemplate('ai_notepad_prompt_starts_in_many', { count: minutes });
}

const RARELY_S = 1800;

/** Returns the seconds until the calendar is loaded again. The server can suggest a number within fixed limits. */
export function pollIntervalSeconds(isEnabled: boolean, hint: number | null | undefined): number {
  if (!isEnabled) return RARELY_S;
  const wished = typeof hint === 'number' && Number.isFinite(hint) ? Math.round(hint) : 60;
  return clamp(wished, 30, RARELY_S);
}
