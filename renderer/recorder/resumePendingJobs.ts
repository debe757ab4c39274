import { DAY_MS } from '../../common/durations';
import { isWithin } from '../../common/isWithin';
import { sendResultLabel } from '../chats/wording/sendResultLabel';
import { messageActionsActions } from '../conversation/changes/messageActionsSlice';
import { sendRecordingToChatsAsync } from '../conversation/forward/sendRecordingToRooms';
import { platform } from '../foundation/platform/platform';
import { persistentStorage } from '../foundation/session/persistentStorage';
import { atSessionEnd, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { showToast } from '../foundation/utils/showToast';
import { fileNameOf } from './captureFileTypes';
import { earlyLinkCopies } from './captureUploadRuns';
import { deletePendingJob, type PendingJob, pendingJobsOf } from './pendingJobs';
import { sessionTokenOf } from './recorderChecks';
import { openSendToChatPicker, showSendToChatResult } from './sendToChat';
import { findRecording } from './service/findRecording';
import { describeCapture } from './upload/describeCapture';
import { uploadCaptureAsync } from './upload/uploadCaptureAsync';
import { quickSaveFailureReason } from './upload/uploadFailures';

/** Returns the recording whose file the capture replaces. Null when the capture gets a new recording. */
function replacedBy({ replaceRecordingId }: PendingJob['options']): { replaceRecordingId: number } | null {
  return typeof replaceRecordingId === 'number' ? { replaceRecordingId } : null;
}

let hasStarted = false;
atSessionEnd(() => {
  hasStarted = false;
});

/**
 * Interrupted uploads that are older than this aren't finished automatically, because the user may have forgotten them.
 * Edited screenshots are an exception, because others may still see in the old version what they hide.
 */
const GOOD_FOR_MS = DAY_MS;

/** Opens the dialog in which the user chooses the chats again. It contains the comment that the user has written. */
const openPicker =
  ({ savedPath, options }: PendingJob): AppThunk =>
  (dispatch) => {
    dispatch(openSendToChatPicker({ kind: 'capture', media: 'video', savedPath, title: fileNameOf(savedPath) }));
    if (typeof options.note === 'string') dispatch(messageActionsActions.forwardNoteChanged(options.note));
  };

/** Shows a message that stays until the user closes it, with a button that opens the dialog again. */
const offer =
  (job: PendingJob, words: string, kind: 'info' | 'error'): AppThunk =>
  (dispatch) => {
    const action = { label: 'recorder_send_to_chat', onClick: () => dispatch(openPicker(job)) };
    showToast(words, kind, { autoClose: false, action });
  };

const resumeSending =
  (job: PendingJob): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { id, savedPath, roomIds, options } = job;
    const stillSignedIn = whileSignedIn(getState);
    showToast('recorder_send_to_chat_after_upload', 'info');
    const result = await dispatch(sendRecordingToChatsAsync(savedPath, roomIds, { ...options, pendingJobId: id }));
    if (!stillSignedIn()) return;
    if (result.sent > 0) showSendToChatResult(result);
    else dispatch(offer(job, sendResultLabel(0, result.reasons), 'error'));
  };

/**
 * Asks the user before sending a video that they wanted to send more than a day ago. By then, the conversation has
 * probably moved on.
 */
const askToSend =
  (job: PendingJob): AppThunk =>
  (dispatch) => {
    deletePendingJob(job.id);
    const words = fillTemplate('recorder_send_to_chat_waits', { name: fileNameOf(job.savedPath) });
    dispatch(offer(job, words, 'info'));
  };

/**
 * Finishes an interrupted upload when others may already have the recording's link. Either the user has copied the link
 * during the upload, or the capture replaces a shared recording.
 */
const finishUpload =
  ({ id, savedPath, options }: PendingJob): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const replaced = replacedBy(options);
    const find = () =>
      findRecording(sessionTokenOf(getState), replaced?.replaceRecordingId ?? 0).catch(() => undefined);
    // True when the recording that the capture should replace was deleted. The capture is then not uploaded.
    const isDeleted = replaced !== null && (await find()) === null;
    const file = isDeleted ? null : await describeCapture(savedPath);
    if (!stillSignedIn()) return;
    if (file) {
      const { savedAt, sizeBytes, contentType } = file;
      const kind = contentType?.startsWith('image/') ? 'image' : 'video';
      if (!replaced) earlyLinkCopies.add(id);
      await dispatch(uploadCaptureAsync({ id, savedPath, savedAt, sizeBytes, kind, ...replaced }, { file }));
      const isWanted = earlyLinkCopies.delete(id);
      const { phase, reason, visibility } = getState().recorder.uploads[id] ?? {};
      const outcome = { id, kind, ...(isWanted && { early: true }) } as const;
      const { notifyQuickSaveOutcome: tell } = platform.recorderBridge;
      if (isWanted && phase === 'done')
        tell({ ...outcome, phase: 'copied', link: visibility === 'private' ? 'private' : 'company' });
      // `timeout` means that the server is still processing the recording. Its link will work later, so no failure is
      // reported.
      if ((isWanted || replaced) && phase === 'failed' && reason !== 'timeout')
        tell({ ...outcome, phase: 'failed', reason: quickSaveFailureReason(reason) });
      // After a network error, the next start of the app uploads the edited image again. Otherwise, others could still
      // see what this image hides.
      if (replaced && phase === 'failed' && reason === 'network') return;
    }
    if (stillSignedIn()) deletePendingJob(id);
  };

/** Continues what was interrupted by a sign-out or when the app was closed: uploads, and sending videos to chats. */
export const resumePendingJobs = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  if (hasStarted) return;
  hasStarted = true;
  const stillSignedIn = whileSignedIn(getState);
  await persistentStorage.restored();
  if (!stillSignedIn()) return;
  for (const send of pendingJobsOf(getState())) {
    const isFresh = isWithin(GOOD_FOR_MS, send.promisedAt);
    const isForChats = send.roomIds.length > 0;
    if (isForChats) void dispatch(isFresh ? resumeSending(send) : askToSend(send));
    // An edited screenshot is uploaded even days later, because others may still see in the old version what it hides.
    // Other captures are uploaded only within `GOOD_FOR_MS`.
    else if (isFresh || replacedBy(send.options)) void dispatch(finishUpload(send));
    else deletePendingJob(send.id);
  }
};
