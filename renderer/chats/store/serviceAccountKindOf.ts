import type { Table } from '../../foundation/store/Table';
import type { Chat, Message } from '../../server/chatAdapters/records';

/**
 * Returns the kind of service account that writes in a chat, for example "approvals". Null for a chat between people.
 */
export function serviceAccountKindOf(
  chat: Chat | undefined,
  messagesById: Table<Message>,
): Chat['serviceAccountKind'] | undefined {
  if (!chat || chat.isGroupChat) return null;
  if (chat.serviceAccountKind !== undefined) return chat.serviceAccountKind;
  return chat.messageIds.some((key) => messagesById.get(key)?.card) ? 'approvals' : null;
}
