import { startSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { updateChat } from '../lifecycle/chatUpdates';
import { hasAckableMessages } from '../store/importantAcks';
import { clearChatSearch } from './clearChatSearch';

/** So that the row doesn't vanish under the pointer. */
const LEAVE_MS = 500;

/** Opens a chat from the list. While only unread chats show, one that has been read leaves the list after that. */
export const chooseChat =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { chats, navigation } = getState();
    const previous = chats.byId.get(navigation.selectedChatId);
    if (chats.chatSearchString.trim()) dispatch(clearChatSearch());
    dispatch(selectChatId(chatId));
    if (!chats.isShowOnlyUnreadChats || !previous || previous.id === chatId) return;
    const { id, isFullAckReceived, isShowChat } = previous;
    if (!isFullAckReceived || !isShowChat || hasAckableMessages(previous)) return;
    startSessionTimer(`leave ${id}`, LEAVE_MS, () => dispatch(updateChat({ id, isShowChat: false })));
  };
