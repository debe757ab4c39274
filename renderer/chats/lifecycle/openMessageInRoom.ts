import { openChatTargetAsync } from '../../conversation/actions/openChatLinks';
import { openRoomAtMessage } from '../../conversation/actions/openRoomAtMessage';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';

interface Target {
  roomId: unknown;
  /** As the server calls it. */
  messageId: unknown;
}

/** Opens a room that something outside the conversation names, at the message. A room outside the list is read first. */
export const openMessageInRoom =
  ({ roomId: room, messageId: message }: Target): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const roomId = Number(room);
    const messageId = Number(message);
    if (!(roomId > 0 && messageId > 0)) return;
    const target = { roomId, messageId, logTag: '[ChatPanel/openMessageInRoom]', quietIfUnlisted: true };
    const result = await dispatch(openRoomAtMessage(target));
    if (result === 'failed') showToast('something_went_wrong', 'error');
    if (result !== 'room_not_in_list' || (await dispatch(openChatTargetAsync({ roomId, messageId })))) return;
    showToast('ask_ai_citation_room_unavailable', 'error');
  };
