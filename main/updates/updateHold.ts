import { hostLog } from '../hostLog';
import { updaterHost } from './updaterHost';
import { getUpdateState, setUpdateState } from './updateState';

const RELEASE_MS = 60_000;

let isBusy = false;
let isPageRecording = false;
let wasRecording = false;
let isCheckDeferred = false;
let releaseTimer: NodeJS.Timeout | undefined;
let runDeferredCheck: () => void = () => {};

/** True during a call or a recording, and while the end of a meeting is still being transcribed. */
function isRecordingNow(): boolean {
  try {
    return isPageRecording || updaterHost.isRecordingActive();
  } catch (error) {
    hostLog.error('[autoUpdater] isRecordingActive threw — assuming a recording is live', error);
    return true;
  }
}

/**
 * True when no update may restart the app: during a call or a recording, while the end of a meeting is still being
 * transcribed, and for a minute afterwards, because people often call again at once.
 */
export const isUpdateHeld = (): boolean => isRecordingNow() || getUpdateState().held;

/**
 * True while the main page uploads files, or while the screen is locked and a form is partly filled in. A restart would
 * lose this work.
 */
export const isPageBusy = (): boolean => isBusy;
export function setPageBusy(on: boolean): void {
  isBusy = on;
}

export function setDeferredCheck(check: () => void): void {
  runDeferredCheck = check;
}

/** Called when a check for updates must wait for a call or a recording. The check then follows as soon as possible. */
export function deferCheck(): void {
  isCheckDeferred = true;
}

function release(): void {
  // The transcription can continue after a recording. No event reports its end, so this function checks again every
  // minute.
  releaseTimer = isRecordingNow() ? setTimeout(release, RELEASE_MS) : undefined;
  if (releaseTimer) return;
  const wasDeferred = isCheckDeferred;
  isCheckDeferred = false;
  setUpdateState({ held: false, ...(getUpdateState().phase === 'paused' && { phase: 'idle' }) });
  if (wasDeferred) runDeferredCheck();
}

/** Called when a call or a recording begins or ends. Updates wait until a minute after the end. */
export function refreshUpdateHold(): void {
  const isRecording = isRecordingNow();
  if (isRecording && !getUpdateState().held) setUpdateState({ held: true });
  if (isRecording || wasRecording) {
    clearTimeout(releaseTimer);
    releaseTimer = undefined;
  }
  wasRecording = isRecording;
  if (getUpdateState().held) releaseTimer ??= setTimeout(release, RELEASE_MS);
}

/**
 * Called when the main page starts or stops recording a voice note. No update may interrupt it, not even a required
 * one.
 */
export function setPageRecording(on: boolean): void {
  if (on === isPageRecording) return;
  isPageRecording = on;
  refreshUpdateHold();
}

/**
 * Returns true when an update must wait because of a call or a recording. Sets `held` in the update state until the
 * update can continue.
 */
export function holdUpdateIfNeeded(): boolean {
  if (!isUpdateHeld()) return false;
  if (!getUpdateState().held) setUpdateState({ held: true });
  refreshUpdateHold();
  return true;
}
