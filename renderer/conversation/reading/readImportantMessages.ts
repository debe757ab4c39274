/*
 * Fetches a room's important messages and converts the raw entries for the dialog, accepting
 * alternative field names.
 */
import type { UnreadImportantMessage } from '../../modals/unreadImportantMessagesModal';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { requireResponse } from '../../server/requireResponse';

type Id = string | number;

function toListed(entry: unknown): UnreadImportantMessage | null {
  if (!isPayload(entry) || !entry.id) return null;
  // An empty `body` falls back to `message`, but a `user_id` of 0 is kept: only null or undefined
  // gives way to `sender_id`.
  return {
    id: entry.id as Id,
    body: String(entry.body || entry.message || ''),
    userId: (entry.user_id ?? entry.sender_id ?? null) as Id | null,
    createdAt: (entry.created_at ?? null) as Id | null,
  };
}

/** Loads a room's important messages that the user hasn't confirmed yet. */
export const readImportantMessages = async (token: string | null | undefined, roomId: Id) =>
  eachOf(requireResponse(await chatService.listImportantMessages(token, roomId)), toListed);
