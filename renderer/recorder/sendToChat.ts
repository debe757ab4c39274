import { sendResultLabel } from '../chats/wording/sendResultLabel';
import { messageActionsActions as actions } from '../conversation/changes/messageActionsSlice';
import { searchForwardTargets } from '../conversation/forward/forwardMessage';
import type { CaptureSource, ForwardState, RecordingSource } from '../conversation/forward/forwardState';
import type { SendResult } from '../conversation/forward/sendToRooms';
import type { AppThunk } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { showToast } from '../foundation/utils/showToast';

type SendToChatSource = RecordingSource | CaptureSource;

/**
 * Lets the user choose the chats that get a recording or a capture. If this replaces the dialog for another capture, a
 * toast offers to open that one again. Otherwise, the user might believe that they have sent it.
 */
export const openSendToChatPicker =
  (source: SendToChatSource): AppThunk =>
  (dispatch, getState) => {
    const { forward } = getState().messageActions;
    dispatch(actions.forwardOpened(source));
    void dispatch(searchForwardTargets(''));
    const unsent = forward?.sending ? undefined : forward?.source;
    if (!forward || unsent?.kind !== 'capture' || unsent.title === source.title) return;
    const action = { label: 'recorder_send_to_chat', onClick: () => dispatch(reopenSendToChatPicker(unsent, forward)) };
    const words = fillTemplate('recorder_send_to_chat_waits', { name: unsent.title });
    showToast(words, 'info', { autoClose: false, action });
  };

/** Opens the dialog again with the chats, the comment and the options that the user had chosen. */
export const reopenSendToChatPicker =
  (source: SendToChatSource, { selected, note, link, openToChats }: ForwardState): AppThunk =>
  (dispatch) => {
    dispatch(openSendToChatPicker(source));
    for (const target of selected) dispatch(actions.forwardTargetToggled(target));
    dispatch(actions.forwardNoteChanged(note));
    dispatch(actions.forwardLinkChanged(link));
    dispatch(actions.forwardOpenToChatsChanged(openToChats));
  };

export function showSendToChatResult({ sent, reasons }: SendResult): void {
  const result = sendResultLabel(sent, reasons);
  if (sent > 0 && reasons.length === 0) showToast(result, 'success');
  // Stays until the user closes it. They may be elsewhere by now, and wouldn't notice that a chat is missing.
  else showToast(result, sent === 0 ? 'error' : 'warning', { autoClose: false });
}
