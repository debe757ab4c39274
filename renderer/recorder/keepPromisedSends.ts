import { DAY_MS } from '../../common/durations';
import { isWithin } from '../../common/isWithin';
import { sendRecordingToChatsAsync } from '../conversation/forward/sendRecordingToRooms';
import { platform } from '../foundation/platform/platform';
import { lastingStorage } from '../foundation/session/lastingStorage';
import { atSessionEnd, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { showToast } from '../foundation/utils/showToast';
import { fileNameOf } from './captureFileTypes';
import { earlyLinkCopies } from './captureUploadRuns';
import { endPromise, type PromisedSend, promisesTo } from './promisedSends';
import { sessionTokenOf } from './recorderChecks';
import { openSendToChatPicker, showSendToChatResult } from './sendToChat';
import { findRecording } from './service/findRecording';
import { describeCapture } from './upload/describeCapture';
import { uploadCaptureAsync } from './upload/uploadCaptureAsync';
import { quickSaveFailureReason } from './upload/uploadFailures';

/** Returns the recording that the capture replaces, or null. */
function replacedBy({ replaceRecordingId }: PromisedSend['options']): { replaceRecordingId: number } | null {
  return typeof replaceRecordingId === 'number' ? { replaceRecordingId } : null;
}

let isBegun = false;
atSessionEnd(() => {
  isBegun = false;
});

/** Time after which an interrupted upload isn't finished automatically, because the user may have forgotten it. */
const GOOD_FOR_MS = DAY_MS;

const keepOne =
  ({ id, savedPath, roomIds, options }: PromisedSend): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    showToast('recorder_send_to_chat_after_upload', 'info');
    const result = await dispatch(sendRecordingToChatsAsync(savedPath, roomIds, { ...options, promise: id }));
    if (stillSignedIn()) showSendToChatResult(result);
  };

/**
 * Asks the user whether to send a video whose upload was interrupted more than a day ago, because the conversation has
 * probably moved on.
 */
const offer =
  ({ id, savedPath }: PromisedSend): AppThunk =>
  (dispatch) => {
    endPromise(id);
    const title = fileNameOf(savedPath);
    const source = { kind: 'capture', media: 'video', savedPath, title } as const;
    const onClick = () => dispatch(openSendToChatPicker(source));
    const words = fillTemplate('recorder_send_to_chat_waits', { name: title });
    showToast(words, 'info', { autoClose: false, action: { label: 'recorder_send_to_chat', onClick } });
  };

/**
 * Finishes the upload of a capture whose link may already be in use: the user has copied it during the upload, or the
 * capture replaces a recording that was shared before.
 */
const finishUpload =
  ({ id, savedPath, options }: PromisedSend): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const replaced = replacedBy(options);
    const find = () =>
      findRecording(sessionTokenOf(getState), replaced?.replaceRecordingId ?? 0).catch(() => undefined);
    // If the replaced recording was deleted, the user doesn't want a new one, so nothing is uploaded.
    const isDeleted = replaced !== null && (await find()) === null;
    const file = isDeleted ? null : await describeCapture(savedPath);
    if (!stillSignedIn()) return;
    if (file) {
      const { savedAt, sizeBytes, contentType } = file;
      const kind = contentType?.startsWith('image/') ? 'image' : 'video';
      if (!replaced) earlyLinkCopies.add(id);
      await dispatch(uploadCaptureAsync({ id, savedPath, savedAt, sizeBytes, kind, ...replaced }, { file }));
      const isWanted = earlyLinkCopies.delete(id);
      const { phase, reason } = getState().recorder.uploads[id] ?? {};
      const outcome = { id, kind, ...(isWanted && { early: true }) } as const;
      const { notifyQuickSaveOutcome: tell } = platform.recorderBridge;
      if (isWanted && phase === 'done') tell({ ...outcome, phase: 'copied', link: 'private' });
      // After a timeout, the server is still processing the recording. The link will work later, so no failure is
      // reported.
      if ((isWanted || replaced) && phase === 'failed' && reason !== 'timeout')
        tell({ ...outcome, phase: 'failed', reason: quickSaveFailureReason(reason) });
      // If a recording could not be replaced because of the network, the upload stays in the stored list, so that the
      // next start of the app tries again. Until then, others can still see what the edited image hides.
      if (replaced && phase === 'failed' && reason === 'network') return;
    }
    if (stillSignedIn()) endPromise(id);
  };

/** Finishes the uploads and the sending of videos that were interrupted when the app was closed. */
export const keepPromisedSends = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  if (isBegun) return;
  isBegun = true;
  const stillSignedIn = whileSignedIn(getState);
  await lastingStorage.restored();
  if (!stillSignedIn()) return;
  for (const send of promisesTo(getState())) {
    const isFresh = isWithin(GOOD_FOR_MS, send.promisedAt);
    const isForChats = send.roomIds.length > 0;
    if (isForChats) void dispatch(isFresh ? keepOne(send) : offer(send));
    // An edited screenshot is uploaded even after a long time, because it may hide something that others can still see.
    // Other old captures aren't uploaded, and stay in the list of local captures.
    else if (isFresh || replacedBy(send.options)) void dispatch(finishUpload(send));
    else endPromise(send.id);
  }
};
