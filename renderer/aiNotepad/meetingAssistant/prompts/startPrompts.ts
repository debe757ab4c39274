import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { decideSystemNotification } from '../../../notifications/decideChatNotification';
import { recordingSecondCallWarned } from '../../aiNotepadSlice';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';
import { selectRecording } from '../../selectors/captureSelectors';
import { pushMeetingContext, rememberChosenMeeting, toMeetingContext } from './captureContext';
import { isGroupMeeting } from './upcomingRules';

const HORIZON_MS = 2_100_000;
const MOST_LATE_MS = 120_000;
/**
 * After a meeting has begun, detected calls aren't announced for at least this many milliseconds, because they are
 * probably that meeting.
 */
const LEAST_QUIET_MS = 900_000;

const timers = new Map<string, ReturnType<typeof setTimeout>>();
/** Meetings that were announced, by event ID and start time. A postponed meeting is announced again. */
const fired = new Set<string>();

export function clearStartPrompts(): void {
  for (const timer of timers.values()) clearTimeout(timer);
  timers.clear();
}
atSessionEnd(() => {
  clearStartPrompts();
  fired.clear();
});

const onStart =
  (meeting: UpcomingMeeting): AppThunk =>
  (dispatch, getState) => {
    const context = toMeetingContext(meeting);
    if (!context) return;
    const { title, calendarEventId } = context;
    const { noteId, phase } = selectRecording(getState());
    if (noteId !== null && (phase === 'recording' || phase === 'paused')) {
      if (getState().aiNotepad.captureContext?.calendarEventId === calendarEventId) return;
      log.info(`[aiNotepad/upcoming] ${title} is starting while another meeting records`);
      dispatch(recordingSecondCallWarned({ title }));
      return;
    }
    if (meeting.meeting_id != null) return;
    pushMeetingContext(context);
    rememberChosenMeeting(context);
    if (!decideSystemNotification(getState()).showToaster) return;
    const endsAt = Date.parse(meeting.ends_at ?? '');
    const suppressDetectionMs = Math.max(LEAST_QUIET_MS, Number.isNaN(endsAt) ? 0 : endsAt - Date.now());
    log.info(`[aiNotepad/upcoming] ${title} is starting — prompting to take notes`);
    try {
      platform.zozuri.promptForMeeting({ suppressDetectionMs });
    } catch (failure) {
      log.error('[aiNotepad/upcoming] start-time prompt failed', failure);
    }
  };

/** Lets the host announce each meeting when it begins. */
export const scheduleStartPrompts =
  (meetings: readonly UpcomingMeeting[]): AppThunk =>
  (dispatch) => {
    clearStartPrompts();
    for (const meeting of meetings) {
      const startsAt = Date.parse(meeting.starts_at ?? '');
      const key = `${meeting.calendar_event_id} ${startsAt}`;
      const wait = startsAt - Date.now();
      if (!meeting.calendar_event_id || !meeting.title?.trim() || fired.has(key) || !isGroupMeeting(meeting)) continue;
      if (!(wait <= HORIZON_MS && wait >= -MOST_LATE_MS)) continue;
      const begin = () => {
        timers.delete(key);
        // After the computer has slept, the timer may fire long after the meeting has begun. Then it is too late for an
        // offer.
        if (fired.has(key) || Date.now() - startsAt > MOST_LATE_MS) return;
        fired.add(key);
        dispatch(onStart(meeting));
      };
      timers.set(key, setTimeout(begin, Math.max(0, wait)));
    }
  };
