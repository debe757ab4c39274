import type { AppThunk } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { updateChat } from '../lifecycle/chatUpdates';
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
    // The server can report a chat as read while another one is open. It then leaves the list of unread chats, although
    // the user is already returning to it.
    dispatch(updateChat({ id: chatId, isShowChat: true }));
    dispatch(selectChatId(chatId));
  };
