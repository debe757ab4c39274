import type { AppThunk } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { clearChatSearch } from './clearChatSearch';
import { forgetShownChat } from './useChatListScroll';

/** Opens a chat that the user has chosen in the chat list, and ends the search. */
export const chooseChat =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { chats } = getState();
    // The row of a deleted chat can still be visible, because rows stay in place while the pointer moves.
    if (!chats.byId.has(chatId)) return;
    if (chats.chatSearchString.trim()) {
      forgetShownChat();
      dispatch(clearChatSearch());
    }
    dispatch(selectChatId(chatId));
  };
