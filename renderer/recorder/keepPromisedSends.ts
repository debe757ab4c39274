import { sendRecordingToChatsAsync } from '../conversation/forward/sendRecordingToRooms';
import { platform } from '../foundation/platform/platform';
import { lastingStorage } from '../foundation/session/lastingStorage';
import { atSessionEnd, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { earlyLinkCopies } from './captureUploadRuns';
import { endPromise, type PromisedSend, promisesTo } from './promisedSends';
import { showSendToChatResult } from './sendToChat';
import { describeCapture } from './upload/describeCapture';
import { uploadCaptureAsync } from './upload/uploadCaptureAsync';
import { quickSaveFailureReason } from './upload/uploadFailures';

let isBegun = false;
atSessionEnd(() => {
  isBegun = false;
});

const keepOne =
  ({ id, savedPath, roomIds, options }: PromisedSend): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const file = await describeCapture(savedPath);
    if (!stillSignedIn()) return;
    if (file) {
      const { savedAt, sizeBytes } = file;
      showToast('recorder_send_to_chat_after_upload', 'info');
      void dispatch(uploadCaptureAsync({ id: file.id, savedPath, savedAt, sizeBytes, kind: 'video' }, { file }));
    }
    const result = await dispatch(sendRecordingToChatsAsync(savedPath, roomIds, { ...options, promise: id }));
    if (stillSignedIn()) showSendToChatResult(result);
  };

/** Finishes the upload of a capture whose link was copied early: somebody may have it by now. */
const finishUpload =
  ({ id, savedPath }: PromisedSend): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const file = await describeCapture(savedPath);
    if (!stillSignedIn()) return;
    if (file) {
      const { savedAt, sizeBytes, contentType } = file;
      const kind = contentType?.startsWith('image/') ? 'image' : 'video';
      earlyLinkCopies.add(id);
      await dispatch(uploadCaptureAsync({ id, savedPath, savedAt, sizeBytes, kind }, { file }));
      const isWanted = earlyLinkCopies.delete(id);
      const { phase, reason } = getState().recorder.uploads[id] ?? {};
      const early = { id, kind, early: true } as const;
      const { notifyQuickSaveOutcome: tell } = platform.recorderBridge;
      if (isWanted && phase === 'done') tell({ ...early, phase: 'copied', link: 'private' });
      // After a timeout the server is still at it, and the link will open.
      if (isWanted && phase === 'failed' && reason !== 'timeout')
        tell({ ...early, phase: 'failed', reason: quickSaveFailureReason(reason) });
    }
    if (stillSignedIn()) endPromise(id);
  };

/** Goes on with what an earlier run has promised and was ended before it could do. */
export const keepPromisedSends = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  if (isBegun) return;
  isBegun = true;
  const stillSignedIn = whileSignedIn(getState);
  await lastingStorage.restored();
  if (!stillSignedIn()) return;
  for (const send of promisesTo(getState()))
    void dispatch(send.roomIds.length > 0 ? keepOne(send) : finishUpload(send));
};
