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
  const kind = reasons.length > 0 ? 'warning' : 'success';
  showToast(sendResultLabel(sent, reasons), sent === 0 ? 'error' : kind);
}
