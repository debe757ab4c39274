import { clamp } from '../../../../common/clamp';
import { cutAtWord } from '../../../../common/cutText';
import type { MeetingContext } from '../../../../common/zozuri/zozuriRecords';
import { isMacPlatform } from '../../../foundation/isMacPlatform';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { decideSystemNotification } from '../../../notifications/decideChatNotification';
import { showWebNotification } from '../../../notifications/showWebNotification';
import { upcomingMeetingPrompted } from '../../aiNotepadSlice';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';
import { toMeetingContext } from './captureContext';
import { joinCall, startCaptureOf } from './takeNotesForMeeting';
import { upcomingAttendeesLabel } from './upcomingAttendeesLabel';
import { isGroupMeeting, joinUrlOf, promptTimeText } from './upcomingRules';

/**
 * Meetings whose notification was shown by the host, keyed by event ID. A click on such a notification reports only
 * that ID.
 */
const shown = new Map<string, MeetingContext>();

/** Handles clicks on the host's notifications about meetings. Returns a function that stops listening. */
export const listenForPromptClicks = (): AppThunk<() => void> => (dispatch) => {
  const endings = [
    platform.ipc.on('meeting-prompt:click', (payload: { eventId?: string } | null) => {
      const context = shown.get(payload?.eventId ?? '');
      if (context) dispatch(startCaptureOf(context, 'prompt'));
    }),
    platform.ipc.on('meeting-prompt:join', (payload: { url?: string } | null) => {
      const address = joinUrlOf({ join_url: payload?.url });
      if (address) dispatch(joinCall(address));
    }),
  ];
  return () => {
    for (const end of endings) end();
    shown.clear();
  };
};

/** Milliseconds. Long enough for the notification to stay until the meeting has begun, but at most 10 minutes. */
const displayMs = (seconds: number): number => clamp(1000 * (seconds + 300), 60_000, 600_000);

const LONGEST_TITLE = 120;

interface Prompt {
  context: MeetingContext;
  eventId: string;
  body: string;
  seconds: number;
  joinUrl: string | null;
  silent: boolean;
  onClick: () => void;
}

async function show({ context, eventId, body, seconds, joinUrl, silent, onClick }: Prompt): Promise<void> {
  // The title is shortened here, because the organiser may have chosen a very long one, and the desktop wouldn't
  // shorten it.
  const title = cutAtWord(context.title, LONGEST_TITLE);
  const closeAfterMs = displayMs(seconds);
  try {
    if (joinUrl && isMacPlatform) {
      shown.set(eventId, context);
      const joinLabel = translator.__('tray_join_meeting');
      platform.ipc.send('meeting-prompt:show', { eventId, title, body, joinUrl, joinLabel, closeAfterMs, silent });
      return;
    }
    await showWebNotification(title, body, '', onClick, closeAfterMs, silent);
  } catch (failure) {
    log.error('[aiNotepad/upcoming] notification failed', failure);
  }
}

/** Offers to take notes of each meeting that begins within `leadMinutes`. Never offers the same meeting twice. */
export const promptUpcomingMeetings =
  (meetings: readonly UpcomingMeeting[], leadMinutes: number | null = null): AppThunk =>
  (dispatch, getState) => {
    const { promptedEventIds } = getState().aiNotepad.upcoming;
    const { currentUserId } = getState().auth;
    const { showToaster, playSound } = decideSystemNotification(getState());
    // While notifications are paused, doesn't mark meetings as offered, so that the app can offer them after the pause.
    if (!showToaster) return;
    const stillSignedIn = whileSignedIn(getState);
    for (const meeting of meetings) {
      const context = toMeetingContext(meeting);
      const eventId = context?.calendarEventId;
      if (!context || !eventId || meeting.meeting_id != null) continue;
      if (promptedEventIds.includes(eventId) || !isGroupMeeting(meeting)) continue;
      const seconds = meeting.starts_in_seconds ?? 0;
      if (leadMinutes !== null && seconds > leadMinutes * 60) continue;
      dispatch(upcomingMeetingPrompted({ calendarEventId: eventId }));
      const time = promptTimeText(meeting.in_progress === true, seconds);
      const body = [upcomingAttendeesLabel(meeting, currentUserId), time].filter(Boolean).join('\n');
      log.info(`[aiNotepad/upcoming] prompting for ${context.title} (${time})`);
      // Ignores a click after the user has signed out, because the notification may still be visible.
      const onClick = () => {
        if (stillSignedIn()) dispatch(startCaptureOf(context, 'prompt'));
      };
      void show({ context, eventId, body, seconds, joinUrl: joinUrlOf(meeting), silent: !playSound, onClick });
    }
  };
