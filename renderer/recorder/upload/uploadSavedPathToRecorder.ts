import type { CaptureKind, QuickSaveNotice, SendTarget, ShareScope } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { sleep } from '../../foundation/utils/timing';
import { copyLinkEarlyEnabled } from '../../screencapture/capturePreferences';
import { bootstrapRecorder } from '../bootstrap/bootstrapRecorder';
import { earlyLinkCopies, preparedUploads } from '../captureUploadRuns';
import { deletePendingJob, savePendingJob } from '../pendingJobs';
import { selectRecorderGate } from '../recorderSelectors';
import { copyRecordingLinkForCapture } from './copyRecordingLinkForCapture';
import { describeCapture } from './describeCapture';
import { reopenFailedCapture } from './reopenFailedCapture';
import { type UploadCapture, uploadCaptureAsync } from './uploadCaptureAsync';
import { quickSaveFailureReason } from './uploadFailures';
import type { RecordingLink } from './uploadJob';

const LONGEST_COPY_MS = 3000;

const notify = (notice: QuickSaveNotice) => platform.recorderBridge.notifyQuickSaveOutcome(notice);

/**
 * Copies the recording's link while the file is still being uploaded. Returns who can open the link, or null when
 * copying failed.
 */
async function copyEarly({ id, savedPath, kind }: UploadCapture, link: RecordingLink): Promise<ShareScope | null> {
  try {
    const copied = await copyRecordingLinkForCapture(savedPath, kind, link, false);
    earlyLinkCopies.add(id);
    notify({ phase: 'link-copied', id, kind, link: copied });
    return copied;
  } catch (failure) {
    log.warn('[recorder/upload] early link copy failed', failure);
    return null;
  }
}

/** Tells the user that the recorder is disabled. Otherwise, they would expect a link on the clipboard. */
function sayRecorderOff(savedPath: string, kind: CaptureKind): void {
  notify({ phase: 'begin', id: savedPath, kind });
  notify({ phase: 'failed', id: savedPath, kind, reason: 'off' });
}

/** Uploads a capture that an editor window has saved, and copies its link. */
export const uploadSavedPathToRecorder =
  (
    savedPath: string,
    kind: CaptureKind,
    durationMs = 0,
    replaceRecordingId?: number,
    sendTo?: SendTarget,
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    if (selectRecorderGate(getState()) === false) return sayRecorderOff(savedPath, kind);
    const file = await describeCapture(savedPath);
    // Another user may have signed in while a long video was being read. The video must not be uploaded to their
    // account.
    if (!stillSignedIn()) return notify({ phase: 'failed', id: savedPath, kind, reason: 'auth' });
    if (!file) return notify({ phase: 'failed', id: savedPath, kind, reason: 'network' });
    const { id, savedAt, sizeBytes } = file;
    notify({ phase: 'begin', id, kind });

    const capture: UploadCapture = {
      id,
      savedPath,
      savedAt,
      kind,
      sizeBytes,
      ...(durationMs > 0 && { durationMs }),
      ...(replaceRecordingId !== undefined && { replaceRecordingId }),
    };
    // If the server was down when the app started, the recorder's configuration is still missing, so it is loaded now.
    if (selectRecorderGate(getState()) === null) await dispatch(bootstrapRecorder());
    if (!stillSignedIn()) return notify({ phase: 'cancelled', id });
    if (selectRecorderGate(getState()) === false) return sayRecorderOff(savedPath, kind);
    if (selectRecorderGate(getState()) === null) {
      notify({ phase: 'failed', id, kind, reason: 'network' });
      return reopenFailedCapture(getState, capture, sendTo);
    }
    // When a private video is sent to a chat, others get access to it. So the toast must not say that only the user can
    // open the link.
    const asSent = (link: RecordingLink): RecordingLink =>
      sendTo && kind === 'video' && link.visibility === 'private' ? { ...link, visibility: 'company' } : link;
    let earlyCopy: Promise<ShareScope | null> = Promise.resolve(null);
    // If the app is closed during the upload, its next start finishes the upload. Otherwise, the copied link would
    // never work.
    const saveJob = () => savePendingJob(getState(), { id, savedPath, roomIds: [], options: { replaceRecordingId } });
    const onLinkKnown = (link: RecordingLink) => {
      earlyCopy = copyEarly(capture, asSent(link));
      saveJob();
    };
    if (replaceRecordingId !== undefined) saveJob();
    const uploading = dispatch(uploadCaptureAsync(capture, { file, ...(copyLinkEarlyEnabled() && { onLinkKnown }) }));
    preparedUploads.delete(savedPath);
    await uploading;
    if (stillSignedIn()) deletePendingJob(id);
    const copied = await Promise.race([earlyCopy, sleep(LONGEST_COPY_MS).then(() => null)]);
    earlyLinkCopies.delete(id);

    const entry = getState().recorder.uploads[id];
    const early = copied !== null && ({ early: true } as const);
    if (entry?.phase === 'done' && entry.url) {
      const { url, visibility = 'private', publicUrl } = entry;
      const isReplacing = replaceRecordingId !== undefined;
      try {
        const copyNow = () =>
          copyRecordingLinkForCapture(savedPath, kind, asSent({ url, visibility, publicUrl }), isReplacing);
        notify({ phase: 'copied', id, kind, link: copied ?? (await copyNow()), ...early });
      } catch (failure) {
        // The recording is uploaded, but copying its link has failed, so the toast must not say that the link was
        // copied.
        log.error('[recorder/upload] link copy failed', failure);
        notify({ phase: 'cancelled', id });
      }
      return;
    }
    if (entry?.phase === 'failed') {
      const reason = quickSaveFailureReason(entry.reason);
      // `timeout` means that the server is still processing the recording. Its link will work later, so the user
      // needn't retry in the editor.
      if (reason === 'timeout') return notify({ phase: 'failed', id, kind, reason });
      notify({ phase: 'failed', id, kind, reason, ...early });
      return reopenFailedCapture(getState, capture, sendTo);
    }
    if (!early) notify({ phase: 'cancelled', id });
  };
