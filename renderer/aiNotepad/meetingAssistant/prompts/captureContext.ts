import type { MeetingContext } from '../../../../common/zozuri/zozuriRecords';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';

/** Seconds. A capture belongs to the next meeting if it begins at most this long before the meeting. */
const AHEAD_S = 120;
const CHOICE_HOLDS_MS = 60_000;

/**
 * Identifies the meeting that was last sent to the host, so that it isn't sent twice. Null when the next meeting must
 * be sent in any case.
 */
let sentContextKey: string | null = null;
let chosen: { context: MeetingContext; at: number } | null = null;

export function resetSentContext(): void {
  sentContextKey = null;
}
atSessionEnd(() => {
  resetSentContext();
  chosen = null;
});

/** Null for a meeting without a title. */
export function toMeetingContext(meeting: UpcomingMeeting): MeetingContext | null {
  const title = meeting.title?.trim();
  if (!title) return null;
  return {
    title,
    calendarEventId: meeting.calendar_event_id ?? null,
    calendarProvider: meeting.calendar_provider ?? null,
    startsAt: meeting.starts_at ?? null,
    transcriptionHints: (meeting.transcription_hints ?? []).map((hint) => hint.trim()).filter(Boolean),
  };
}

/** Returns the calendar event that is running or about to begin. Null when there is none. */
export function pickContextMeeting(meetings: readonly UpcomingMeeting[], now: number): MeetingContext | null {
  const candidates = meetings.flatMap((meeting) => {
    const context = toMeetingContext(meeting);
    const startsAt = Date.parse(meeting.starts_at ?? '');
    const seconds = meeting.starts_in_seconds ?? (Number.isNaN(startsAt) ? Infinity : (startsAt - now) / 1000);
    const isRunning = meeting.in_progress === true || seconds <= 0;
    if (!context || Date.parse(meeting.ends_at ?? '') < now || !(isRunning || seconds <= AHEAD_S)) return [];
    return [{ context, isRunning, seconds }];
  });
  const order = (one: (typeof candidates)[number], other: (typeof candidates)[number]) =>
    Number(other.isRunning) - Number(one.isRunning) || one.seconds - other.seconds;
  return candidates.sort(order)[0]?.context ?? null;
}

/**
 * Tells the host which meeting is running or about to begin. The host shows the meeting in its notification, and passes
 * the title and `transcriptionHints` to speech recognition.
 */
export function pushMeetingContext(context: MeetingContext | null): void {
  const key = context ? `${context.calendarEventId ?? ''}|${context.title}|${context.startsAt ?? ''}` : '';
  if (key === sentContextKey) return;
  sentContextKey = key;
  try {
    platform.ipc.send('zozuri:setMeetingContext', context);
  } catch (failure) {
    log.error('[aiNotepad/upcoming] context push failed', failure);
  }
}

/** Assigns the next capture to this meeting, if the capture begins within a minute. */
export function rememberChosenMeeting(context: MeetingContext): void {
  chosen = { context, at: Date.now() };
}

/**
 * Returns the meeting to which a capture that begins now belongs. A meeting that the user has chosen or that has begun
 * within the last minute comes before all others.
 */
export function resolveCaptureContext(
  meetings: readonly UpcomingMeeting[],
  now: number = Date.now(),
): MeetingContext | null {
  const choice = chosen && now - chosen.at <= CHOICE_HOLDS_MS ? chosen.context : null;
  chosen = null;
  const context = choice ?? pickContextMeeting(meetings, now);
  pushMeetingContext(context);
  return context;
}
