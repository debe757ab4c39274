/*
 * Connects the main page and the rest of the host to the meeting assistant. Messages from the page
 * are checked, then either stored as settings in `zozuriState` or passed to the manager of the
 * running assistant and to the capture state that the windows show. `installZozuriHandlers` has to
 * run first, because it creates this capture state; the manager exists only between a start and a
 * stop, so calls to it are optional and do nothing without one. A sign-out clears the data of the
 * user and stops the assistant, whether the page reports it or the host notices it. The exported
 * functions give the host the same control over a capture that the page has.
 */
import type { BrowserWindow } from 'electron';
import { z } from 'zod';
import { isRecord } from '../../common/isRecord';
import { messageOf } from '../../common/messageOf';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type { CaptureState, CaptureSurface } from '../../common/zozuri/zozuriRecords';
import { hostLog } from '../hostLog';
import { handlePageRequest, onPageMessage } from '../ipc/pageMessages';
import { onSignedInUserChange } from '../signedInUserKey';
import {
  fixTargetFor,
  installCaptureSettingsHandlers,
  openSettings,
  readCapturePermissions,
} from './capturePermissions';
import { createMeetingCapture } from './createMeetingCapture';
import {
  cleanTermList,
  readAutoCaptureMode,
  readLanguage,
  readMeetingContext,
  readTranscriptionEngine,
} from './pageSettings';
import { handleRelayTicket } from './relayTickets';
import { resolveWhisperModelPath, resumeTranscriptionAfterModel } from './sharedModelManager';
import { startZozuri, stopZozuri } from './startZozuri';
import { discardPendingMeetings, setMeetingReceiver } from './submitMeeting';
import { installToastHandlers } from './toastSupport';
import { liveMainWindow, pushCaptureEvent, pushToMainWindow, zozuriState } from './zozuriState';

export { resolveWhisperModelPath } from './sharedModelManager';
export { getPopupTheme as getZozuriPopupTheme, onPopupThemeChange as onZozuriPopupThemeChange } from './toastSupport';
export { observeZozuriCapture } from './zozuriState';

interface ZozuriHooks {
  /** Called when a capture begins or ends. No update may restart the app in between. */
  onCaptureStateChange(active: boolean): void;
  /**
   * Handed straight to the capture state, while `onCaptureStateChange` is stored in `zozuriState`
   * and called by `setCaptureActive`.
   */
  onRecordingChange(recording: boolean): void;
}

type ZozuriCaptureCommand = 'pause' | 'resume' | 'finish' | 'keep-recording';

const MOST_TERMS = 40;

/**
 * Looked up at each call and not kept, because a stop and a new start put another manager in its
 * place. Undefined while no assistant is running.
 */
const manager = () => zozuriState.running?.manager;

/** Stops the running capture and creates its notes. */
function finishCapture(): void {
  // No caller waits for the result, so without this `catch` a failure would become an unhandled
  // rejection.
  manager()
    ?.finishCapture()
    .catch((error) => hostLog.error('[zozuri] finishCapture threw', error));
}

export function installZozuriHandlers(getMainWindow: () => BrowserWindow | null, hooks: ZozuriHooks): void {
  hostLog.info('[zozuri] installZozuriHandlers — registering IPC handlers');
  // Set before the capture state is created, because `liveMainWindow` and `pushCaptureEvent`,
  // which it receives, find the window through this function.
  zozuriState.getMainWindow = getMainWindow;
  zozuriState.onCaptureStateChange = hooks.onCaptureStateChange;
  // A repeated installation replaces the capture state, so the earlier one is disposed first.
  zozuriState.capture?.dispose();
  zozuriState.capture = createMeetingCapture({
    send: pushCaptureEvent,
    getMainWindow: liveMainWindow,
    silenceIsDelivered: process.platform === 'darwin',
    finish: finishCapture,
    onRecordingChange: hooks.onRecordingChange,
    // These callbacks look up the manager when they are called. At installation, there may be none
    // yet.
    onCallGoesOn: () => manager()?.watchCallAgain(),
    onRecordingGoesOn: () => manager()?.watchNextCall(),
    onSleepQuestionMissed: () => manager()?.offerCallAgain(),
  });
  installToastHandlers();
  installCaptureSettingsHandlers();
  installLifeHandlers();
  installSettingHandlers();
  installCaptureHandlers();
}

/**
 * Describes the arguments of a message, not their content. Handlers that use it get an unknown
 * value and have to check it themselves, for example with `readLanguage` or `isRecord`.
 */
const anything = z.tuple([z.unknown()]);
const nothing = z.tuple([]);

function installLifeHandlers(): void {
  handlePageRequest(channels.start, anything, (_event, request) => startZozuri(request));
  // Drops the meetings that were still waiting for a page, then answers with the result of
  // `stopZozuri`, which contains the meetings whose transcription was still going on.
  handlePageRequest(channels.stop, nothing, () => {
    discardPendingMeetings();
    return stopZozuri();
  });
  handlePageRequest(channels.getCallState, nothing, () => manager()?.getStatus() ?? null);
  handlePageRequest(channels.ensureModel, nothing, async () => {
    // A failure is returned as a value, so the page can show the message instead of handling a
    // rejected request.
    try {
      return { ok: true, state: 'ready', path: await resolveWhisperModelPath() };
    } catch (error) {
      hostLog.error(`[zozuri] ensureModel failed — ${messageOf(error)}`);
      return { ok: false, state: 'error', error: messageOf(error) };
    }
  });
  // The sending page becomes the receiver of finished meetings, including those that have waited
  // for one. Without a running assistant, only the receiver is set, so the page sends `start`
  // before this message.
  onPageMessage(channels.userLoggedIn, nothing, ({ sender }) => {
    hostLog.info(`[zozuri] userLoggedIn — opening capture/toast gate (agent=${!!manager()})`);
    manager()?.setLoggedIn(true);
    setMeetingReceiver(sender);
  });
  onPageMessage(channels.userLoggedOut, nothing, forgetUser);
  // A page that was just reloaded doesn't send `userLoggedOut`, because its part of the assistant hasn't started yet.
  onSignedInUserChange((person) => {
    // A sign-in needs nothing here, because the page reports it with `userLoggedIn`. For a
    // sign-out, `forgetUser` comes before the stop, while the manager can still be reached to
    // close its gate. The meetings that `stopZozuri` returns are dropped here.
    if (person !== null) return;
    forgetUser();
    // Otherwise, the next user would get a meeting that is still being transcribed.
    void stopZozuri();
  });
}

/**
 * Clears what belongs to one user: waiting meetings, the engine chosen by the tenant and the next
 * meeting. One sign-out can lead here twice, through the message of the page and through the
 * change of the signed-in user; the second run sets the same values again.
 */
function forgetUser(): void {
  hostLog.info(`[zozuri] userLoggedOut — closing capture/toast gate (agent=${!!manager()})`);
  discardPendingMeetings();
  manager()?.setLoggedIn(false);
  zozuriState.engine = null;
  zozuriState.meetingContext = null;
}

function installSettingHandlers(): void {
  onPageMessage(channels.setAutoCapture, anything, (_event, value) => {
    const mode = readAutoCaptureMode(value);
    // Logs real changes only, so a page that sends the same mode again doesn't fill the log. The
    // language below works the same way.
    if (mode !== zozuriState.autoCaptureMode) hostLog.info(`[zozuri] auto-capture mode → ${mode}`);
    zozuriState.autoCaptureMode = mode;
  });
  onPageMessage(channels.setLanguage, anything, (_event, value) => {
    const language = readLanguage(value);
    if (language !== zozuriState.language) hostLog.info(`[zozuri] transcription language → ${language}`);
    zozuriState.language = language;
  });
  onPageMessage(channels.setVocabulary, anything, (_event, value) => {
    // Replaces the whole list and doesn't add to it. `MOST_TERMS` is passed as the limit for the
    // number of terms.
    zozuriState.vocabulary = cleanTermList(isRecord(value) ? value.terms : null, MOST_TERMS);
    hostLog.info(`[zozuri] vocabulary → ${zozuriState.vocabulary.length} terms`);
  });
  onPageMessage(channels.setTranscriptionEngine, anything, (_event, value) => {
    const setting = readTranscriptionEngine(value);
    zozuriState.engine = setting;
    // With engine `E`, relay address `U` and reason `R`, the log line ends in `E via U (R)`.
    // Missing parts are left out, and a setting of null is logged as `unset`.
    const via = setting?.relay ? ` via ${setting.relay.url}` : '';
    const why = setting?.reason ? ` (${setting.reason})` : '';
    hostLog.info(`[zozuri] transcription engine → ${setting ? setting.engine + via + why : 'unset'}`);
  });
  onPageMessage(channels.setMeetingContext, anything, (_event, value) => {
    // A null result is stored too. In this way the page clears the context when no meeting is
    // coming up.
    const context = readMeetingContext(value);
    if (context) hostLog.info(`[zozuri] meeting context → ${JSON.stringify(context)}`);
    else if (zozuriState.meetingContext) hostLog.info('[zozuri] meeting context cleared');
    zozuriState.meetingContext = context;
  });
  onPageMessage(channels.relayTicket, anything, (_event, payload) => handleRelayTicket(payload));
}

function installCaptureHandlers(): void {
  onPageMessage(channels.startCapture, nothing, () => {
    hostLog.info(`[zozuri] >>> capture-start requested — agent=${!!manager()}`);
    // If a capture is already running, `startCapture` only shows its note.
    manager()?.startCapture({ inactive: true });
  });
  onPageMessage(channels.pauseCapture, nothing, () => zozuriCaptureCommand('pause'));
  onPageMessage(channels.resumeCapture, nothing, () => zozuriCaptureCommand('resume'));
  onPageMessage(channels.finishCapture, nothing, () => {
    hostLog.info('[zozuri] >>> capture-finish requested (stop and write notes)');
    // During a recording, the request goes through the capture state, which received
    // `finishCapture` as its `finish` callback. Otherwise the manager is asked directly.
    if (zozuriState.capture?.getState().recording) zozuriState.capture.requestFinish();
    else finishCapture();
  });
  // Only the exact value `true` in `stop` ends the recording. Any other answer, such as `{ stop:
  // 'true' }` or a missing one, counts as the wish to go on, so a malformed message can't cut a
  // meeting short.
  onPageMessage(channels.answerCapture, anything, (_event, answer) =>
    zozuriState.capture?.answer(isRecord(answer) && answer.stop === true),
  );
  onPageMessage(channels.captureNoteShown, z.tuple([z.boolean()]), (_event, isShown) =>
    zozuriState.capture?.showNote(isShown),
  );
  onPageMessage(channels.dismissSecondCall, nothing, () => zozuriState.capture?.dismissSecondCall());
  onPageMessage(channels.endCaptureSession, nothing, () => manager()?.endCaptureSession());
  onPageMessage(channels.promptMeeting, anything, (_event, wanted) => {
    const span = isRecord(wanted) ? wanted.suppressDetectionMs : null;
    // `Number.isFinite` doesn't convert its argument: 5000 is passed on, but `'5000'`, null and
    // `Infinity` lead to empty options. Without a manager, the prompt counts as not shown.
    const isShown = manager()?.promptForMeeting(Number.isFinite(span) ? { suppressDetectionMs: span } : {}) ?? false;
    hostLog.info(`[zozuri] scheduled-meeting prompt → ${isShown ? 'shown' : 'not shown'}`);
  });
  handlePageRequest(channels.getCaptureState, nothing, () => {
    // Null before the installation. Otherwise `isWritingDown` is added from the manager, because
    // the transcription of the last meeting can outlast its recording.
    const state = getZozuriCaptureState();
    return state && { ...state, isWritingDown: isZozuriFinishingTranscript() };
  });
  handlePageRequest(channels.retryTranscription, nothing, retryZozuriTranscription);
}

/** True during a capture. Dictation can't start then, and no update restarts the app. */
export const isZozuriCaptureActive = (): boolean => zozuriState.isCaptureActive;

/**
 * True while the end of a meeting is still being transcribed, even if the next one has begun. A restart of the app
 * would lose this text.
 */
export const isZozuriFinishingTranscript = (): boolean => manager()?.getCaptureState().isWritingDown ?? false;

/**
 * Called when a dictation begins or ends. No call is announced in between, because the dictation also uses the
 * microphone.
 */
export function setDictating(isDictating: boolean): void {
  zozuriState.isDictating = isDictating;
}

export function notifyZozuriSystemSuspend(): void {
  zozuriState.capture?.systemSuspended();
}

export function notifyZozuriSystemResume(): void {
  // The capture state hears of the wake-up before the manager does. An error in the manager is
  // logged and doesn't reach the caller, which reports an event of the whole system.
  zozuriState.capture?.systemResumed();
  try {
    manager()?.handleSystemResume();
  } catch (error) {
    hostLog.error('[zozuri] handleSystemResume threw', error);
  }
}

export const getZozuriCaptureState = (): CaptureState | null => zozuriState.capture?.getState() ?? null;
export const getZozuriCaptureSurface = (): CaptureSurface | null => zozuriState.capture?.getSurface() ?? null;
/**
 * Subscribes to the capture state that exists at this moment. Before `installZozuriHandlers`, the
 * listener isn't registered, and the returned function does nothing.
 */
export const onZozuriCaptureSurfaceChange = (listener: (surface: CaptureSurface) => void): (() => void) =>
  zozuriState.capture?.onSurfaceChange(listener) ?? (() => {});

/**
 * Pausing and resuming go to the manager, but the other two go to the capture state.
 * `keep-recording` equals an answer from the page without `stop: true`.
 */
export function zozuriCaptureCommand(command: ZozuriCaptureCommand): void {
  if (command === 'pause') manager()?.pauseCapture();
  else if (command === 'resume') manager()?.resumeCapture();
  else if (command === 'finish') zozuriState.capture?.requestFinish();
  else if (command === 'keep-recording') zozuriState.capture?.answer(false);
}

export const focusZozuriCaptureNote = (): void => pushToMainWindow(channels.captureFocus);

export async function retryZozuriTranscription(): Promise<{ ok: boolean; error?: string }> {
  // The model has to be there before the transcription can resume, so a failure here ends the
  // retry with the message of that error. If the model is ready but nothing resumes, the second,
  // fixed message is returned.
  try {
    await resolveWhisperModelPath();
  } catch (error) {
    hostLog.error(`[zozuri] transcription retry: the model is still not here — ${messageOf(error)}`);
    return { ok: false, error: messageOf(error) };
  }
  if (await resumeTranscriptionAfterModel()) return { ok: true };
  return { ok: false, error: 'transcription did not start' };
}

/** Opens the page of the system's settings that helps when the microphone or the computer's sound can't be heard. */
export function openZozuriCaptureFix(source: 'mic' | 'system'): Promise<boolean> {
  // A refused screen permission concerns the computer's sound only, so the microphone never takes
  // this way. In the other cases, the permissions are read at this moment and decide which page
  // opens.
  const isRefused = getZozuriCaptureState()?.problems.includes('screen-refused') && source === 'system';
  return openSettings(isRefused ? 'screen' : fixTargetFor(source, readCapturePermissions()));
}
