import { platform } from '../foundation/platform/platform';
import { atSessionEnd } from '../foundation/session/sessionLife';
import { deletePendingJob } from './pendingJobs';

/**
 * A running upload. To stop it, call `stopUploadRun`, which sets `cancelled`. The upload checks this after each step.
 */
export interface UploadRun {
  cancelled: boolean;
  recordingId: number | null;
  /** True when the recording was created for this upload. Cancelling the upload then deletes the recording. */
  ownsRecording: boolean;
  /** Resolves when the upload has ended, even after an error. */
  ended: Promise<void>;
}

/** Keyed by capture id. */
export const activeRecorderUploads = new Map<string, UploadRun>();

/**
 * Paths of files whose upload is being prepared. Wait until the path is removed before you look for the upload.
 * Otherwise, you could find an earlier upload of the same file.
 */
export const preparedUploads = new Set<string>();

/**
 * The final status of recordings, as reported by the push connection. Keyed by recording id. Running uploads wait for
 * this status.
 */
export const recordingFinalStatus = new Map<number, 'ready' | 'failed'>();

/**
 * IDs of captures whose link was copied before the end of their upload. If the upload fails, the user must learn that
 * the link doesn't work.
 */
export const earlyLinkCopies = new Set<string>();

/** Stops an upload, and shows in the upload toast that it was cancelled. Returns the stopped upload. */
export function stopUploadRun(captureId: string, isSignOut = false): UploadRun | undefined {
  const run = activeRecorderUploads.get(captureId);
  if (!run) return undefined;
  run.cancelled = true;
  activeRecorderUploads.delete(captureId);
  platform.recorderBridge.uploadCancel(captureId);
  const isEarly = earlyLinkCopies.delete(captureId);
  // If a sign-out interrupts the upload of a shared screenshot's new version, the upload continues at the next sign-in.
  // Until then, others may still see what the new version hides.
  if (run.ownsRecording || !isSignOut) deletePendingJob(captureId);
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
