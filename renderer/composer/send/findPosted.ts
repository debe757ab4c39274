import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { type Payload, toMillis, toWholeNumber } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { requireResponse } from '../../server/requireResponse';

const PAGE_SIZE = 50;
/**
 * Milliseconds by which this computer's clock may differ from the server's. With a larger value, an older message with
 * the same content could be mistaken for the new one.
 */
const CLOCKS_APART_MS = 60_000;

/** The newest message that the app knew in a room at the time `at`. */
export interface KnownMessages {
  newestId: number;
  at: number;
}

/** Returns the server ID at the end of a message key: 2 for "5_1_2". */
const serverIdIn = (key: string | null | undefined) => toWholeNumber(key?.match(/_(\d+)$/)?.[1]);

export function newestKnown(state: RootState, roomId: number): KnownMessages {
  const chat = findChatByRoomId(state, roomId);
  const keys = [chat?.lastMsgId, ...(chat?.messageIds ?? []).slice(-PAGE_SIZE)];
  return { newestId: Math.max(0, ...keys.map(serverIdIn)), at: Date.now() };
}

/**
 * Searches a room for a message that the user has posted since `newestKnown` was called. Null when no such message
 * matches `isIt`. Rejects if the server doesn't respond.
 */
export const findPosted =
  (
    roomId: number,
    { newestId, at }: KnownMessages,
    isIt: (message: Payload) => boolean,
  ): AppThunk<Promise<Payload | null>> =>
  async (_dispatch, getState) => {
    const { sessionId, currentUserId } = getState().auth;
    const options = { limit: PAGE_SIZE, includeThreadReplies: true, markRead: false };
    const response = requireResponse(await chatService.listMessages(sessionId, roomId, options));
    const isNew = ({ id, created_at: time }: Payload) =>
      newestId > 0 ? toWholeNumber(id) > newestId : toMillis(time) > at - CLOCKS_APART_MS;
    const isOwn = ({ user_id: author }: Payload) => String(author) === String(currentUserId);
    return (
      (response.messages as Payload[]).find((message) => isNew(message) && isOwn(message) && isIt(message)) ?? null
    );
  };
