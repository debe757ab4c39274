import type { UnreadImportantMessage } from '../../modals/unreadImportantMessagesModal';
import { answered } from '../../server/answered';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';

type Id = string | number;

function toListed(entry: unknown): UnreadImportantMessage | null {
  if (!isPayload(entry) || !entry.id) return null;
  return {
    id: entry.id as Id,
    body: String(entry.body || entry.message || ''),
    userId: (entry.user_id ?? entry.sender_id ?? null) as Id | null,
    createdAt: (entry.created_at ?? null) as Id | null,
  };
}

/** The important messages of a room that wait for the person's confirmation. */
export const readImportantMessages = async (token: string | null | undefined, roomId: Id) =>
  eachOf(answered(await chatService.listImportantMessages(token, roomId)), toListed);
