import { findMessageKeyByServerId } from '../../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { ingestRoomById } from '../rooms/ingestRoom';
import { findChatByRoomId } from '../store/findChatByRoomId';

interface Target {
  roomId: unknown;
  /** As the server calls it. */
  messageId: unknown;
}

/** Opens a room that something outside the chats names, at the message if it is loaded. */
export const openMessageInRoom =
  ({ roomId, messageId }: Target): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const room = Number(roomId);
    const message = Number(messageId);
    if (!(room > 0 && message > 0)) return;
    await dispatch(ingestRoomById(room));
    const chatId = findChatByRoomId(getState(), room)?.id;
    if (chatId) dispatch(selectChatId(chatId, findMessageKeyByServerId(getState(), chatId, message) ?? ''));
  };
