import { openChatTargetAsync } from '../../conversation/links/openChatLinks';
import { openRoomAtMessage } from '../../conversation/links/openRoomAtMessage';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';

interface Target {
  roomId: unknown;
  /** The message ID on the server. */
  messageId: unknown;
  /** ID of the first message of the thread that opens beside the conversation. */
  threadRootId?: number | null;
}

/** Opens a room at a message. A room that is not in the chat list is loaded first. */
export const openMessageInRoom =
  ({ roomId: room, messageId: message, threadRootId }: Target): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const roomId = Number(room);
    const messageId = Number(message);
    if (!(roomId > 0 && messageId > 0)) return;
    const target = { roomId, messageId, ...(threadRootId && { threadRootId }) };
    const tag = { logTag: '[ChatPanel/openMessageInRoom]', quietIfUnlisted: true };
    const result = await dispatch(openRoomAtMessage({ ...target, ...tag }));
    if (result === 'failed') showToast('something_went_wrong', 'error');
    if (result !== 'room_not_in_list' || (await dispatch(openChatTargetAsync(target)))) return;
    showToast('ask_ai_citation_room_unavailable', 'error');
  };
