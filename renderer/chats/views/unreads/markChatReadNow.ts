import { readRoomNow } from '../../../conversation/reading/readMarking';
import type { AppThunk } from '../../../foundation/store/store';
import { isConversationCovered } from '../../../navigation/isConversationCovered';
import { showRead } from '../../store/unreadState';

/** Marks a chat as read without opening it. Returns false when nothing in it was unread. */
export const markChatReadNow =
  (chatId: string | null | undefined): AppThunk<boolean> =>
  (dispatch, getState) => {
    const chat = getState().chats.byId.get(chatId);
    if (!chat?.teamId || (!chat.isUnread && chat.unreadCount === 0)) return false;
    dispatch(readRoomNow(chat.teamId));
    dispatch(showRead(chat.id));
    return true;
  };

/** Marks the selected chat as read, unless a panel hides the conversation. */
export const markSelectedChatReadNow = (): AppThunk<boolean> => (dispatch, getState) =>
  !isConversationCovered(getState()) && dispatch(markChatReadNow(getState().navigation.selectedChatId));
