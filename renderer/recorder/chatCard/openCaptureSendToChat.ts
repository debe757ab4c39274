import type { CaptureKind, SendTarget } from '../../../common/captureRecords';
import { isValidSendTarget } from '../../../common/captureValues';
import { sendCaptureImageToChatsAsync } from '../../conversation/forward/sendCaptureImageToChatsAsync';
import { sendRecordingToChatsAsync } from '../../conversation/forward/sendRecordingToRooms';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { showInFolder } from '../../screencapture/captureSavedToast';
import { fileNameOf } from '../captureFileTypes';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderGate, selectSendToChatGrantsAccess } from '../recorderSelectors';
import { openSendToChatPicker, showSendToChatResult } from '../sendToChat';

export interface CaptureSendRequest {
  savedPath: string;
  kind: CaptureKind;
  /** The chat or thread for which the capture was taken. Without one, the user chooses. */
  sendTo?: SendTarget;
}

/** Sends a capture that an editor window has saved. Returns true when at least one chat received it. */
export const openCaptureSendToChat =
  ({ savedPath, kind, sendTo }: CaptureSendRequest): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (typeof savedPath !== 'string' || !savedPath) return false;
    // Without a session, the chat picker would stay open behind the sign-in page, and the next user would see it.
    if (!sessionTokenOf(getState)) {
      showToast('recorder_send_signed_out', 'warning');
      return false;
    }
    const media = kind === 'video' ? 'video' : 'image';
    // Images can be sent as files, but videos only as recordings. So the user needs the recorder to send a video.
    if (media === 'video' && selectRecorderGate(getState()) === false) {
      showToast('recorder_send_to_chat_not_uploaded', 'error', { autoClose: false, action: showInFolder(savedPath) });
      return false;
    }
    if (!isValidSendTarget(sendTo)) {
      dispatch(openSendToChatPicker({ kind: 'capture', media, savedPath, title: fileNameOf(savedPath) }));
      return false;
    }
    const { roomId, parentMessageId, inThread } = sendTo;
    if (media === 'video') showToast('recorder_send_to_chat_after_upload', 'info');
    const stillSignedIn = whileSignedIn(getState);
    const openToChats = !selectSendToChatGrantsAccess(getState());
    const result = await dispatch(
      media === 'image'
        ? sendCaptureImageToChatsAsync(savedPath, [roomId])
        : sendRecordingToChatsAsync(savedPath, [roomId], { link: 'company', parentMessageId, inThread, openToChats }),
    );
    if (stillSignedIn()) showSendToChatResult(result);
    return result.sent > 0;
  };
