import { sendResultLabel } from '../chats/wording/sendResultLabel';
import { searchForwardTargets } from '../conversation/actions/forwardMessage';
import {
  type CaptureSource,
  messageActionsActions,
  type RecordingSource,
} from '../conversation/actions/messageActionsSlice';
import type { SendResult } from '../conversation/forward/sendToRooms';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';

/** Asks which chats a recording or a capture goes to. */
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
