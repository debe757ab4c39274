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

/** Older promises than this aren't kept automatically, because the user may have forgotten them. */
const GOOD_FOR_MS = DAY_MS;

const keepOne =
  ({ id, savedPath, roomIds, options }: PromisedSend): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    showToast('recorder_send_to_chat_after_upload', 'info');
    const result = await dispatch(sendRecordingToChatsAsync(savedPath, roomIds, { ...options, promise: id }));
    if (stillSignedIn()) showSendToChatResult(result);
  };

/** Offers to send the video instead of sending it, because the conversation has probably moved on. */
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
 * Finishes the upload of a capture whose link others already have. The link was copied early, or belongs to the
 * recording that the capture replaces.
 */
const finishUpload =
  ({ id, savedPath, options }: PromisedSend): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const replaced = replacedBy(options);
    const find = () =>
      findRecording(sessionTokenOf(getState), replaced?.replaceRecordingId ?? 0).catch(() => undefined);
    // If the replaced recording was deleted, the user doesn't want a new one.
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
      // After a timeout the server is still processing the recording, and the link will work.
      if ((isWanted || replaced) && phase === 'failed' && reason !== 'timeout')
        tell({ ...outcome, phase: 'failed', reason: quickSaveFailureReason(reason) });
      // A failed replacement is retried in the next run, because others can still see what it would hide.
      if (replaced && phase === 'failed' && reason === 'network') return;
    }
    if (stillSignedIn()) endPromise(id);
  };

/** Continues the uploads and sends that an earlier run of the app has promised and couldn't finish. */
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
    // A replacement is never too old, because it may hide something. Other old captures stay in the list of those that
    // aren't uploaded.
    else if (isFresh || replacedBy(send.options)) void dispatch(finishUpload(send));
    else endPromise(send.id);
  }
};
