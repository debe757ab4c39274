import type { Table } from '../../foundation/store/Table';
import type { Chat, Message } from '../../server/chatAdapters/records';

/** What writes in a direct chat in place of a person; nobody is there to be present. */
export function serviceAccountKindOf(
  chat: Chat | undefined,
  messagesById: Table<Message>,
): Chat['serviceAccountKind'] | undefined {
  if (!chat || chat.isGroupChat) return null;
  if (chat.serviceAccountKind !== undefined) return chat.serviceAccountKind;
  return chat.messageIds.some((key) => messagesById.get(key)?.card) ? 'approvals' : null;
}
