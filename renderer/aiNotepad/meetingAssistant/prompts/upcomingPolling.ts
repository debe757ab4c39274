import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import {
  atSessionEnd,
  startSessionTimer,
  stopSessionTimer,
  whileSignedIn,
} from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { onRealtime } from '../../../realtime/featureHooks';
import { upcomingMeetingsLoaded } from '../../aiNotepadSlice';
import type { UpcomingMeetings } from '../../records/UpcomingMeeting';
import { getUpcomingMeetings } from '../../service/operations/aiOutput';
import { pickContextMeeting, pushMeetingContext, resetSentContext } from './captureContext';
import { listenForPromptClicks, promptUpcomingMeetings } from './promptUpcomingMeetings';
import { clearStartPrompts, scheduleStartPrompts } from './startPrompts';
import { pollIntervalSeconds } from './upcomingRules';

const TAG = '[aiNotepad/upcoming]';
const TIMER = 'upcoming meetings';

/** Stops listening for events that reload the calendar, such as the end of sleep. Null while polling is off. */
let stopListening: (() => void) | null = null;
/**
 * True once the calendar has been loaded. Until then, failed requests are repeated every half hour, and afterwards
 * every minute.
 */
let isKnown = false;
atSessionEnd(() => {
  stopListening?.();
  stopListening = null;
  isKnown = false;
});

const take =
  ({ meetings, meta }: UpcomingMeetings): AppThunk<number> =>
  (dispatch, getState) => {
    const isEnabled = meta?.enabled !== false;
    const nextPollInSeconds = meta?.next_poll_in_seconds ?? null;
    dispatch(upcomingMeetingsLoaded({ meetings, enabled: isEnabled, nextPollInSeconds }));
    if (!getState().aiNotepad.zozuri.captureActive) pushMeetingContext(pickContextMeeting(meetings, Date.now()));
    if (isEnabled) {
      dispatch(promptUpcomingMeetings(meetings, meta?.lead_minutes ?? null));
      dispatch(scheduleStartPrompts(meetings));
    }
    return pollIntervalSeconds(isEnabled, nextPollInSeconds);
  };

const pollUpcomingAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  stopSessionTimer(TIMER);
  const listening = stopListening;
  if (!listening) return;
  const stillSignedIn = whileSignedIn(getState);
  const isWanted = () => stopListening === listening && stillSignedIn();
  let seconds = pollIntervalSeconds(isKnown, null);
  try {
    const response = await getUpcomingMeetings(getState().auth.sessionId);
    if (!isWanted()) return;
    if (response) {
      isKnown = true;
      seconds = dispatch(take(response));
    } else if (!getState().aiNotepad.zozuri.captureActive) pushMeetingContext(null);
  } catch (failure) {
    log.error(`${TAG} poll failed`, failure);
  }
  if (isWanted()) startSessionTimer(TIMER, seconds * 1000, () => void dispatch(pollUpcomingAsync()));
};

export const startUpcomingPolling = (): AppThunk => (dispatch) => {
  if (stopListening) return;
  const endPrompts = dispatch(listenForPromptClicks());
  // Timers don't run while the computer is asleep, so the calendar is loaded again when it wakes.
  const endWaking = platform.ipc.on('suspendsystem', (sleeps) => {
    if (!sleeps) void dispatch(pollUpcomingAsync());
  });
  // Loads the meetings when notifications are no longer paused, because prompts that were held back may be due now.
  const endPauses = onRealtime('pauseEnded', pollUpcomingAsync);
  stopListening = () => {
    endPrompts();
    endWaking();
    endPauses();
  };
  resetSentContext();
  log.info(`${TAG} polling started`);
  void dispatch(pollUpcomingAsync());
};

export const stopUpcomingPolling = (): AppThunk => () => {
  if (!stopListening) return;
  stopListening();
  stopListening = null;
  stopSessionTimer(TIMER);
  pushMeetingContext(null);
  resetSentContext();
  clearStartPrompts();
  log.info(`${TAG} polling stopped`);
};
