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

/** Whether a call or a recording runs at this moment. */
function isRecordingNow(): boolean {
  try {
    return isPageRecording || updaterHost.isRecordingActive();
  } catch (error) {
    hostLog.error('[autoUpdater] isRecordingActive threw — assuming a recording is live', error);
    return true;
  }
}

/** Updates also wait a little after it: people often call again at once. */
export const isUpdateHeld = (): boolean => isRecordingNow() || getUpdateState().held;

/** The main page reports uploads that an update's restart would break. */
export const isPageBusy = (): boolean => isBusy;
export function setPageBusy(on: boolean): void {
  isBusy = on;
}

export function setDeferredCheck(check: () => void): void {
  runDeferredCheck = check;
}

/** The check is made as soon as nothing holds updates any more. */
export function deferCheck(): void {
  isCheckDeferred = true;
}

function release(): void {
  // Nobody tells when the end of a meeting is written down.
  releaseTimer = isRecordingNow() ? setTimeout(release, RELEASE_MS) : undefined;
  if (releaseTimer) return;
  const wasDeferred = isCheckDeferred;
  isCheckDeferred = false;
  setUpdateState({ held: false, ...(getUpdateState().phase === 'paused' && { phase: 'idle' }) });
  if (wasDeferred) runDeferredCheck();
}

/** A call or a recording has begun or ended. */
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

/** The main page records a voice note: no update, required or not, takes it from whoever speaks. */
export function setPageRecording(on: boolean): void {
  if (on === isPageRecording) return;
  isPageRecording = on;
  refreshUpdateHold();
}

/** Whether an update must wait; then the record says so, and the end of the hold is watched. */
export function holdsNow(): boolean {
  if (!isUpdateHeld()) return false;
  if (!getUpdateState().held) setUpdateState({ held: true });
  refreshUpdateHold();
  return true;
}
