import { readRoomNow } from '../../../conversation/reading/readMarking';
import type { AppThunk } from '../../../foundation/store/store';
import { setBadgeFromUnread } from '../../../notifications/unreadBadge';
import { updateChat } from '../../lifecycle/chatUpdates';
import { setChatOverlay } from '../../store/chatOverlay';

/** Marks a chat read without opening it; false when nothing in it was unread. */
export const markChatReadNow =
  (chatId: string | null | undefined): AppThunk<boolean> =>
  (dispatch, getState) => {
    const chat = getState().chats.byId.get(chatId);
    if (!chat?.teamId || (!chat.isUnread && chat.unreadCount === 0)) return false;
    dispatch(readRoomNow(chat.teamId));
    const read = { unreadCount: 0, isUnread: false };
    // A list that is being read may still hold it as unread.
    setChatOverlay(chat.id, read);
    dispatch(updateChat({ id: chat.id, ...read, isFullAckReceived: true }));
    dispatch(setBadgeFromUnread());
    return true;
  };

export const markSelectedChatReadNow = (): AppThunk<boolean> => (dispatch, getState) =>
  dispatch(markChatReadNow(getState().navigation.selectedChatId));
