/*
 * Builds the short messages shown about a recording: the time left, why a call ended, and that a
 * second call has begun. Each function picks a translation key from its input and fills in a
 * number, a title or an app name where it has one. The functions keep no state, and the current
 * time is passed in by the caller.
 */
import { MINUTE_MS } from '../../../common/durations';
import { meetingAppDisplayName } from '../../../common/zozuri/meetingAppDisplayName';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';

/** For example "30 min left" or "2 min over", compared with the meeting's end in the calendar. */
export function recordingTimeLeftLabel(end: string | null | undefined, now: number): string | null {
  // Rounds to the nearest minute: 24 seconds past the end is -0.4, which becomes minus zero, still
  // counts as `>= 0` and reads "0 min left".
  const left = Math.round((Date.parse(end ?? '') - now) / MINUTE_MS);
  // A missing or unreadable end has made the difference NaN, so there is no label.
  if (Number.isNaN(left)) return null;
  const key = left >= 0 ? 'ai_notepad_recording_time_left' : 'ai_notepad_recording_over_time';
  return translateFormat(key, { count: String(Math.abs(left)) });
}

export function callEndedReasonText({ reason, app }: { reason?: string | null; app?: string | null }): string {
  if (reason === 'silence' || reason === 'sleep') return translator.__(`ai_notepad_call_ended_reason_${reason}`);
  const name = meetingAppDisplayName(app);
  return name
    ? translateFormat('ai_notepad_call_ended_reason_app', { app: name })
    : translator.__('ai_notepad_call_ended_reason_call');
}

/** Message about another call that starts during a recording. */
export function secondCallText(call: { title?: string | null; app?: string | null } | null | undefined): string | null {
  if (!call) return null;
  // The title of the meeting takes precedence over the app name. An empty title falls through to
  // the app.
  if (call.title) return translateFormat('ai_notepad_second_call_meeting', { title: call.title });
  const app = meetingAppDisplayName(call.app);
  return app ? translateFormat('ai_notepad_second_call_app', { app }) : translator.__('ai_notepad_second_call_other');
}
