import type { Message } from '../../server/chatAdapters/records';

interface UnreadMessages {
  messageIds: readonly string[];
  messagesById: { get(key: string): Message | undefined };
  currentUserId: number | string | null;
  unreadCount: number;
  /** Older messages come before the line is drawn, as far as they are needed. */
  isGrowing?: boolean;
}

interface NewMessagesLine {
  newMessagesLineId: string | null;
  /** How many unread messages are still to be loaded above it. */
  newMessagesAbove: number;
}

/** The key of the first unread message: by count, since the server tells no more. Nothing while it isn't loaded yet. */
export function newMessagesLineOf(unread: UnreadMessages): NewMessagesLine | undefined {
  const { messageIds, messagesById, currentUserId, unreadCount, isGrowing = false } = unread;
  let oldest: string | null = null;
  let left = unreadCount;
  for (let index = messageIds.length - 1; index >= 0 && left > 0; index -= 1) {
    const key = messageIds[index] as string;
    const message = messagesById.get(key);
    if (!message || message.isDeleted || String(message.userId) === String(currentUserId)) continue;
    oldest = key;
    left -= 1;
  }
  return left > 0 && isGrowing ? undefined : { newMessagesLineId: oldest, newMessagesAbove: left };
}
