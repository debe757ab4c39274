import { sendResultLabel } from '../chats/wording/sendResultLabel';
import { messageActionsActions } from '../conversation/changes/messageActionsSlice';
import { searchForwardTargets } from '../conversation/forward/forwardMessage';
import type { CaptureSource, RecordingSource } from '../conversation/forward/forwardState';
import type { SendResult } from '../conversation/forward/sendToRooms';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';

export const openSendToChatPicker =
  (source: RecordingSource | CaptureSource): AppThunk =>
  (dispatch) => {
    dispatch(messageActionsActions.forwardOpened(source));
    void dispatch(searchForwardTargets(''));
  };

export function showSendToChatResult({ sent, reasons }: SendResult): void {
  const result = sendResultLabel(sent, reasons);
  if (sent > 0 && reasons.length === 0) showToast(result, 'success');
  // Stays until the user closes it. They may be elsewhere by now, and wouldn't notice that a chat is missing.
  else showToast(result, sent === 0 ? 'error' : 'warning', { autoClose: false });
}
