import { platform } from '../foundation/platform/platform';
import { atSessionEnd } from '../foundation/session/sessionLife';
import { endPromise } from './promisedSends';

/** One upload while it runs. Whoever stops it sets `cancelled`; the upload looks after each wait. */
export interface UploadRun {
  cancelled: boolean;
  recordingId: number | null;
  /** The recording was made for this upload: a cancelled upload takes it along. */
  ownsRecording: boolean;
  /** Resolves when it has ended, however. */
  ended: Promise<void>;
}

/** By capture id. */
export const activeRecorderUploads = new Map<string, UploadRun>();

/** Files that are being read for an upload which is about to begin: whatever became of an earlier one says nothing now. */
export const preparedUploads = new Set<string>();

/** What the push connection has said of recordings whose upload still waits for it. */
export const recordingFinalStatus = new Map<number, 'ready' | 'failed'>();

/** Captures whose link was put on the clipboard before their upload had ended. */
export const earlyLinkCopies = new Set<string>();

/** Stops one upload and says so in the upload toast. Answers the run that it stopped. */
export function stopUploadRun(captureId: string, isSignOut = false): UploadRun | undefined {
  const run = activeRecorderUploads.get(captureId);
  if (!run) return undefined;
  run.cancelled = true;
  activeRecorderUploads.delete(captureId);
  platform.recorderBridge.uploadCancel(captureId);
  const isEarly = earlyLinkCopies.delete(captureId);
  // What covers a picture that others can open goes on when its person is back.
  if (run.ownsRecording || !isSignOut) endPromise(captureId);
  platform.recorderBridge.notifyQuickSaveOutcome({
    phase: 'cancelled',
    id: captureId,
    ...(isEarly && { early: true }),
  });
  return run;
}

function abandonRecorderUploads(): void {
  for (const captureId of [...activeRecorderUploads.keys()]) stopUploadRun(captureId, true);
  recordingFinalStatus.clear();
  preparedUploads.clear();
}
atSessionEnd(abandonRecorderUploads);
