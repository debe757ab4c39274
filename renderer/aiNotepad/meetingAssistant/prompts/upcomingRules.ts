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
  // Dates that can't be read compare as false: such a meeting isn't over.
  if (!Number.isFinite(startsInSeconds) || Date.parse(meeting.ends_at ?? '') < now) return null;
  return { meeting, title, startsInSeconds, inProgress: meeting.in_progress === true || startsInSeconds <= 0 };
}

/** The meeting that is running, else the one that begins soonest. What has notes already doesn't count. */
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
