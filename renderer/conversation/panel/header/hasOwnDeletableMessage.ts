/*
 * Looks for a message by the user that has a server ID and isn't a system message, skipping keys
 * without a record and stopping at the first match.
 */
import type { Table } from '../../../foundation/store/Table';
import type { Message } from '../../../server/chatAdapters/records';

export const hasOwnDeletableMessage = (
  messageIds: readonly string[],
  messagesById: Table<Message>,
  userId: number | string,
): boolean =>
  messageIds.some((key) => {
    const message = messagesById.get(key);
    return Boolean(message?.serverId && !message.isSystemMsg && message.userId === Number(userId));
  });
