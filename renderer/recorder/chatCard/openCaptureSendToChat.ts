import type { CaptureKind, SendTarget } from '../../../common/captureRecords';
import { isValidSendTarget } from '../../../common/captureValues';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { sendResultLabel } from '../../chats/wording/sendResultLabel';
import { sendCaptureImageToChatsAsync } from '../../conversation/forward/sendCaptureImageToChatsAsync';
import { sendRecordingToChatsAsync } from '../../conversation/forward/sendRecordingToRooms';
import { handleOpenFromOutside } from '../../foundation/inputGuard/openedFromOutside';
import { isWriting } from '../../foundation/inputGuard/writing';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { hideToast, showToast } from '../../foundation/utils/showToast';
import { showInFolder } from '../../screencapture/captureSavedToast';
import { fileNameOf } from '../captureFileTypes';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderCapabilities, selectRecorderGate, selectSendToChatGrantsAccess } from '../recorderSelectors';
import { openSendToChatPicker, showSendToChatResult } from '../sendToChat';

export interface CaptureSendRequest {
  savedPath: string;
  kind: CaptureKind;
  /** The chat or thread that gets the capture. If it is missing, the user chooses the chats. */
  sendTo?: SendTarget;
}

/**
 * Returns who gets access to a private video that is sent to the chat. In a direct chat, this is only the other person,
 * because everybody at the company would find the video in the library otherwise.
 */
function accessFor(state: RootState, roomId: number): { openToChats?: true; shareWith?: number } {
  const chat = findChatByRoomId(state, roomId);
  if (selectSendToChatGrantsAccess(state) || chat?.isNoteToSelf) return {};
  const maySharePrivately = selectRecorderCapabilities(state)?.share !== false;
  return maySharePrivately && chat?.userId && !chat.isGroupChat ? { shareWith: chat.userId } : { openToChats: true };
}

/** IDs of the toasts about captures that could not be sent, by `savedPath`. */
const failures = new Map<string, string>();

/**
 * Sends a saved capture to `sendTo`, or lets the user choose the chats. Returns true only if the capture was sent to
 * `sendTo`.
 */
export const openCaptureSendToChat =
  ({ savedPath, kind, sendTo }: CaptureSendRequest): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (typeof savedPath !== 'string' || !savedPath) return false;
    hideToast(failures.get(savedPath) ?? '');
    // After a sign-out, the chat picker would open behind the sign-in page, and the next user would see it.
    if (!sessionTokenOf(getState)) {
      showToast('recorder_send_signed_out', 'warning');
      return false;
    }
    const media = kind === 'video' ? 'video' : 'image';
    // A video must first be uploaded with the recorder, which this user can't use.
    if (media === 'video' && selectRecorderGate(getState()) === false) {
      showToast('recorder_send_to_chat_not_uploaded', 'error', { autoClose: false, action: showInFolder(savedPath) });
      return false;
    }
    if (!isValidSendTarget(sendTo)) {
      // The user usually comes from an editor window and types the name of a chat next. If the dialog didn't take the
      // focus, the name would be added to a half-written message behind it. But saving a video can take minutes. If the
      // user is writing a message by then, the dialog must not take the rest of it.
      if (!isWriting()) handleOpenFromOutside();
      dispatch(openSendToChatPicker({ kind: 'capture', media, savedPath, title: fileNameOf(savedPath) }));
      return false;
    }
    const { roomId, parentMessageId, inThread } = sendTo;
    if (media === 'video') showToast('recorder_send_to_chat_after_upload', 'info');
    const stillSignedIn = whileSignedIn(getState);
    const result = await dispatch(
      media === 'image'
        ? sendCaptureImageToChatsAsync(savedPath, [roomId])
        : sendRecordingToChatsAsync(savedPath, [roomId], {
            link: 'company',
            parentMessageId,
            inThread,
            ...accessFor(getState(), roomId),
          }),
    );
    if (!stillSignedIn()) return result.sent > 0;
    if (result.sent > 0) {
      showSendToChatResult(result);
      return true;
    }
    // The upload of a video can take minutes, so the user may be elsewhere. The error stays until they close it.
    const action = {
      label: 'try_again',
      onClick: () => void dispatch(openCaptureSendToChat({ savedPath, kind, sendTo })),
    };
    failures.set(savedPath, showToast(sendResultLabel(0, result.reasons), 'error', { autoClose: false, action }));
    return false;
  };
