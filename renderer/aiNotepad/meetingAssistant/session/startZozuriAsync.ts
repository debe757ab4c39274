import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { atSessionEnd, whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { zozuriCaptureStopped } from '../../aiNotepadSlice';
import { loadNoteTemplates } from '../../artifacts/loadNoteTemplates';
import { showRecordingEnd } from '../../recording/recordingControls';
import { loadSavedRecordings } from '../../recording/savedRecordings';
import {
  selectCaptureEnabled,
  selectConsentNoticeOwed,
  selectMeetingDetectionActive,
  selectRecording,
} from '../../selectors/captureSelectors';
import { submitLastRecordings } from '../handover/submitMeeting';
import { isRecordingLive } from '../liveNote/recordingNoteValues';
import { startUpcomingPolling, stopUpcomingPolling } from '../prompts/upcomingPolling';
import { buildZozuriBranding } from './buildZozuriBranding';
import { meetingSound } from './meetingSound';
import { followTranscriptionModel } from './modelThunks';
import { pushAutoCaptureAsync } from './pushAutoCaptureAsync';
import { pushVocabulary } from './pushVocabulary';
import { restoreRecordingAsync } from './restoreRecordingAsync';
import { zozuriListeners } from './zozuriListeners';

const TAG = '[zozuri/start]';

/** Functions that stop listening to the host. Empty while the meeting assistant is off. */
let listening: Array<() => void> = [];

function stopListening(): void {
  for (const stop of listening) stop();
  listening = [];
}

export const isZozuriArmed = (): boolean => listening.length > 0;

let isHostRunning = false;
/** True when the meeting assistant is running in this page and in the host. */
export const canRecord = (): boolean => isZozuriArmed() && isHostRunning;

/**
 * At sign-out, stops the host's part of the meeting assistant. The transcript so far stays on this device, and is saved
 * when the user signs in again.
 */
atSessionEnd(() => {
  if (!isZozuriArmed()) return;
  stopListening();
  meetingSound().stopCapture();
  platform.zozuri.notifyUserLoggedOut();
  platform.zozuri.stop().catch((failure) => log.error('[zozuri/stop]', failure));
});

function logDegraded(reason: string): void {
  if (reason === 'agent-missing')
    log.warn(
      `${TAG} call detection inactive: the call-signal agent is not built in this environment (agent-missing). Build the helper programs of native-agent/ first.`,
    );
  else
    log.error(
      `${TAG} agent DEGRADED (${reason}) — call detection is NOT active; the native sidecar failed to spawn or exited unexpectedly.`,
    );
}

async function fetchModel(): Promise<void> {
  const { ok, error } = await platform.zozuri.ensureModel();
  log.info(`${TAG} model prefetch ${ok ? 'ready' : `unavailable (${error || 'unknown'})`}`);
}

/** Starts call detection for the signed-in user. */
export const startZozuriAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  dispatch(followTranscriptionModel());
  const stillSignedIn = whileSignedIn(getState);
  // Loads the stored recordings before listening to the host, which may at once deliver the transcript of one of them.
  await loadSavedRecordings();
  if (!stillSignedIn()) return;
  const isEnabled = selectMeetingDetectionActive(getState());
  const { featureEnabled } = getState().aiNotepad;
  log.info(`${TAG} tenant ai_notepad.enabled=${featureEnabled} → meeting detection enabled=${isEnabled}`);
  if (!isEnabled) {
    log.info(`${TAG} gated — AI Notepad not enabled for tenant; agent not started`);
    // If the page was reloaded, the host may still be running, and would continue to offer and record calls. But a
    // recording that this page shows isn't interrupted, because the user may have just started it.
    if (featureEnabled !== null && !isZozuriArmed()) void platform.zozuri.stop();
    // The user may have turned off the detection of calls before the server had the last recording. But if the company
    // doesn't allow recordings now, the server would reject it.
    const canSave = featureEnabled && selectCaptureEnabled(getState()) && !selectConsentNoticeOwed(getState());
    if (canSave) void dispatch(restoreRecordingAsync({ hostWasRunning: isZozuriArmed() }));
    return;
  }
  log.info(`${TAG} arming zozuri call-detection agent`);
  stopListening();
  // Detection that was turned off on another device during a recording stops when the recording ends.
  listening = [...dispatch(zozuriListeners()), platform.zozuri.onCaptureStop(() => dispatch(followPreferences()))];
  // From now on, the host can record the sound of a call through this page.
  meetingSound();
  const own = listening;
  const branding = buildZozuriBranding();
  log.info(`${TAG} invoking bridge zozuri.start (branding built)`);
  void dispatch(pushAutoCaptureAsync());
  const started = await platform.zozuri.start({ branding, localSaveEnabled: false, autoStopEnabled: true });
  log.info(`${TAG} bridge zozuri.start returned ok=${started.ok}`);
  isHostRunning = started.ok || started.degraded === true;
  if (!started.ok && started.degraded) logDegraded(started.reason || 'unknown');
  // Stops here if the user has signed out, or if the meeting assistant was turned off or started again meanwhile.
  if (listening !== own) return;
  platform.zozuri.notifyUserLoggedIn();
  log.info(`${TAG} notified userLoggedIn — listeners registered, detection wiring complete`);
  void dispatch(restoreRecordingAsync({ hostWasRunning: started.alreadyRunning === true }));
  dispatch(startUpcomingPolling());
  dispatch(loadNoteTemplates()).catch((failure) => log.warn('[zozuri/templates] load failed', failure));
  dispatch(pushVocabulary());
  void fetchModel();
};

/** Turns call detection off. A running recording ends at once, and is saved when its last words are transcribed. */
export const stopZozuriAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  stopListening();
  meetingSound().stopCapture();
  dispatch(stopUpcomingPolling());
  dispatch(zozuriCaptureStopped());
  if (isRecordingLive(selectRecording(getState()))) dispatch(showRecordingEnd());
  await dispatch(submitLastRecordings(platform.zozuri.stop()));
};

/**
 * Called after the user's preferences were sent to the server. If they could not be saved, the earlier ones apply again,
 * also to the meeting assistant. A recording that is already running isn't interrupted.
 */
export const followPreferences = (): AppThunk => (dispatch, getState) => {
  const isWanted = selectMeetingDetectionActive(getState());
  if (isWanted === isZozuriArmed() || isRecordingLive(selectRecording(getState())))
    void dispatch(pushAutoCaptureAsync());
  else void dispatch(isWanted ? startZozuriAsync() : stopZozuriAsync());
};
