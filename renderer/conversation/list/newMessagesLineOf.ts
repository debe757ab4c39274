import type { Message } from '../../server/chatAdapters/records';

interface UnreadMessages {
  messageIds: readonly string[];
  messagesById: { get(key: string): Message | undefined };
  currentUserId: number | string | null;
  unreadCount: number;
}

/** The key of the first unread message: by count, since the server tells no more. */
export function newMessagesLineOf(unread: UnreadMessages): string | null {
  const { messageIds, messagesById, currentUserId, unreadCount } = unread;
  let oldest: string | null = null;
  let left = unreadCount;
  for (let index = messageIds.length - 1; index >= 0 && left > 0; index -= 1) {
    const key = messageIds[index] as string;
    const message = messagesById.get(key);
    if (!message || message.isDeleted || String(message.userId) === String(currentUserId)) continue;
    oldest = key;
    left -= 1;
  }
  return oldest;
}
