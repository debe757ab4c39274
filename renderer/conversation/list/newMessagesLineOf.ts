import type { Message } from '../../server/chatAdapters/records';

interface UnreadMessages {
  messageIds: readonly string[];
  messagesById: { get(key: string): Message | undefined };
  currentUserId: number | string | null;
  unreadCount: number;
  /**
   * True while older messages are still being loaded. If the first unread message is among them, the "new messages"
   * line waits for it.
   */
  isGrowing?: boolean;
}

interface NewMessagesLine {
  newMessagesLineId: string | null;
  /** Number of older unread messages that aren't loaded yet. When they are loaded, the "new messages" line moves up. */
  newMessagesAbove: number;
}

/**
 * Finds the first unread message by counting back from the end, because the app stores only the number of unread
 * messages. Undefined when that message is still to be loaded.
 */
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
