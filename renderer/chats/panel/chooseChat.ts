import type { AppThunk } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { clearChatSearch } from './clearChatSearch';
import { cancelHidingChat, hideReadChat } from './hideReadChat';
import { forgetShownChat } from './useChatListScroll';

/**
 * Milliseconds before a read chat disappears from the list of unread chats, so that its row doesn't vanish under the
 * pointer.
 */
const LEAVE_MS = 500;

/** Opens a chat that the user has chosen in the chat list, and ends the search. */
export const chooseChat =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { chats, navigation } = getState();
    // The row of a deleted chat can still be visible, because rows stay in place while the pointer moves.
    if (!chats.byId.has(chatId)) return;
    if (navigation.selectedChatId !== chatId) dispatch(hideReadChat(LEAVE_MS));
    cancelHidingChat(chatId);
    if (chats.chatSearchString.trim()) {
      forgetShownChat();
      dispatch(clearChatSearch());
    }
    dispatch(selectChatId(chatId));
  };
