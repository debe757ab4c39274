import { awaitView } from '../../foundation/inputGuard/intendedTextField';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { createViewOpener } from '../../navigation/createViewOpener';
import { selectChatId } from '../../navigation/selectChatId';
import type { MentionRow } from '../../server/chatAdapters/records';
import { openThreadPanel } from '../../threads/openThreadPanel';
import { openMessageInRoom } from '../lifecycle/openMessageInRoom';
import { ingestRoomById } from '../rooms/ingestRoom';
import { chatDisplayName } from '../store/chatDisplayName';
import { findChatByRoomId } from '../store/findChatByRoomId';

/** Returns the ID of a room's chat. If the chat list doesn't contain the room, the room is loaded first. */
const roomChatId =
  (roomId: number): AppThunk<Promise<string | null>> =>
  async (dispatch, getState) => {
    await dispatch(ingestRoomById(roomId));
    return findChatByRoomId(getState(), roomId)?.id ?? null;
  };

interface ThreadPlace {
  roomId: number;
  rootServerId: number;
  /** ID of the reply at which the thread opens. */
  highlightServerId?: number;
}

/** Opens a thread beside the conversation of its room. */
export const openThreadFromCard =
  ({ roomId, rootServerId, highlightServerId }: ThreadPlace): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const bringUp = createViewOpener(getState);
    const chatId = await awaitView(dispatch(roomChatId(roomId)));
    if (!chatId) {
      showToast('ask_ai_citation_room_unavailable', 'error');
      return;
    }
    await bringUp(chatDisplayName(getState(), getState().chats.byId.get(chatId)), () => {
      // The thread opens without waiting for the messages of the room.
      dispatch(selectChatId(chatId));
      return dispatch(openThreadPanel({ chatId, roomId, messageServerId: rootServerId, highlightServerId }));
    });
  };

export const openMentionRow =
  ({ roomAccessible, roomId, messageId, threadRootId }: MentionRow): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (!roomAccessible || !roomId || !messageId) return;
    await dispatch(
      threadRootId
        ? openThreadFromCard({ roomId, rootServerId: threadRootId, highlightServerId: messageId })
        : openMessageInRoom({ roomId, messageId }),
    );
  };
