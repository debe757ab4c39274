import type { AppThunk } from '../../foundation/store/store';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import type { Chat } from '../../server/chatAdapters/records';
import { showInChatList, updateChat } from '../lifecycle/chatUpdates';
import { setChatOverlay } from './chatOverlay';

/**
 * Returns the fields that change with the number of unread messages. `unreadCount`, `isUnread` and `isFullAckReceived`
 * are always changed together, so that they never contradict each other.
 */
export const unreadFields = (unreadCount: number) =>
  unreadCount > 0
    ? // While the chat list shows only unread chats, a read chat is hidden. A new message makes it visible again.
      { unreadCount, isUnread: true, isFullAckReceived: false, isShowChat: true }
    : { unreadCount: 0, isUnread: false, isFullAckReceived: true, hasSelfMention: false, hasReplyToMe: false };

/**
 * Updates the number of a chat's unread messages in the chat list and on the app icon. An older number in a late
 * response is ignored.
 */
export const showUnread =
  (chatId: string, unreadCount: number, others: Partial<Chat> = {}): AppThunk =>
  (dispatch) => {
    const fields = unreadFields(unreadCount);
    setChatOverlay(chatId, fields);
    dispatch(updateChat({ ...fields, ...others, id: chatId }));
    if (fields.isUnread) dispatch(showInChatList(chatId));
    dispatch(setBadgeFromUnread());
  };

export const showRead = (chatId: string, others?: Partial<Chat>) => showUnread(chatId, 0, others);
