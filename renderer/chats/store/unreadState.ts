import type { AppThunk } from '../../foundation/store/store';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import type { Chat } from '../../server/chatAdapters/records';
import { listChat, updateChat } from '../lifecycle/chatUpdates';
import { setChatOverlay } from './chatOverlay';

/**
 * Returns all fields about unread messages. They are always changed together, so that they never contradict each other.
 */
export const unreadFields = (unreadCount: number) =>
  unreadCount > 0
    ? // A read chat is hidden while the list shows only unread ones. With a new message, it appears again.
      { unreadCount, isUnread: true, isFullAckReceived: false, isShowChat: true }
    : { unreadCount: 0, isUnread: false, isFullAckReceived: true, hasSelfMention: false, hasReplyToMe: false };

/**
 * Shows how many messages of a chat are unread, in the list and on the app icon. The response to an earlier request
 * can't undo this change.
 */
export const showUnread =
  (chatId: string, unreadCount: number, others: Partial<Chat> = {}): AppThunk =>
  (dispatch) => {
    const fields = unreadFields(unreadCount);
    setChatOverlay(chatId, fields);
    dispatch(updateChat({ ...fields, ...others, id: chatId }));
    if (fields.isUnread) dispatch(listChat(chatId));
    dispatch(setBadgeFromUnread());
  };

/** Shows the chat as read, in the list and on the app icon. */
export const showRead = (chatId: string, others?: Partial<Chat>) => showUnread(chatId, 0, others);
