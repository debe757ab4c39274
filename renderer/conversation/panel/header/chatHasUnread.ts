import { hasAckableMessages } from '../../../chats/store/importantAcks';
import type { Chat } from '../../../server/chatAdapters/records';

/** Whether there is something in the chat that can be marked as read. */
export const chatHasUnread = (chat: Chat | undefined): boolean =>
  chat !== undefined && (chat.isUnread || chat.unreadCount > 0 || hasAckableMessages(chat));
