import type { AppThunk } from '../../foundation/store/store';
import { setBadgeFromUnread } from '../../notifications/unreadBadge';
import type { Chat } from '../../server/chatAdapters/records';
import { listChat, updateChat } from '../lifecycle/chatUpdates';
import { setChatOverlay } from './chatOverlay';

/** All that a chat's record tells of its unread messages. Nobody writes one of the members alone, so they never disagree. */
export const unreadFields = (unreadCount: number) =>
  unreadCount > 0
    ? // It may have left the list of unread chats.
      { unreadCount, isUnread: true, isFullAckReceived: false, isShowChat: true }
    : { unreadCount: 0, isUnread: false, isFullAckReceived: true, hasSelfMention: false, hasReplyToMe: false };

/** Shows how many messages of a chat are unread, in the list and on the icon. An answer under way won't undo it. */
export const showUnread =
  (chatId: string, unreadCount: number, others: Partial<Chat> = {}): AppThunk =>
  (dispatch) => {
    const fields = unreadFields(unreadCount);
    setChatOverlay(chatId, fields);
    dispatch(updateChat({ ...fields, ...others, id: chatId }));
    if (fields.isUnread) dispatch(listChat(chatId));
    dispatch(setBadgeFromUnread());
  };

/** The person has seen all of the chat. */
export const showRead = (chatId: string, others?: Partial<Chat>) => showUnread(chatId, 0, others);
