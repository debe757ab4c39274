import { sendRecordingToChatsAsync } from '../conversation/forward/sendRecordingToRooms';
import { atSessionEnd, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { type PromisedSend, promisesTo } from './promisedSends';
import { showSendToChatResult } from './sendToChat';
import { describeCapture } from './upload/describeCapture';
import { uploadCaptureAsync } from './upload/uploadCaptureAsync';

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

/** Goes on with what an earlier run has promised and was ended before it could do. */
export const keepPromisedSends = (): AppThunk => (dispatch, getState) => {
  if (isBegun) return;
  isBegun = true;
  for (const send of promisesTo(getState())) void dispatch(keepOne(send));
};
