import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { answered } from '../../server/answered';
import { type Payload, toMillis, toWholeNumber } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';

const PAGE_SIZE = 50;
/** How far the clocks of this machine and the server may lie apart. */
const CLOCKS_APART_MS = 60_000;

/** Where the messages of a room begin that are newer than what is known. */
export interface KnownMessages {
  newestId: number;
  at: number;
}

/** The key of a message ends with what the server calls it. */
const serverIdIn = (key: string | null | undefined) => toWholeNumber(key?.match(/_(\d+)$/)?.[1]);

export function newestKnown(state: RootState, roomId: number): KnownMessages {
  const chat = findChatByRoomId(state, roomId);
  const keys = [chat?.lastMsgId, ...(chat?.messageIds ?? []).slice(-PAGE_SIZE)];
  return { newestId: Math.max(0, ...keys.map(serverIdIn)), at: Date.now() };
}

/** The person's own message that fits, among those that the room got since. Null when there is none; fails without an answer. */
export const findPosted =
  (
    roomId: number,
    { newestId, at }: KnownMessages,
    isIt: (message: Payload) => boolean,
  ): AppThunk<Promise<Payload | null>> =>
  async (_dispatch, getState) => {
    const { sessionId, currentUserId } = getState().auth;
    const options = { limit: PAGE_SIZE, includeThreadReplies: true, markRead: false };
    const answer = answered(await chatService.listMessages(sessionId, roomId, options));
    const isNew = ({ id, created_at: time }: Payload) =>
      newestId > 0 ? toWholeNumber(id) > newestId : toMillis(time) > at - CLOCKS_APART_MS;
    const isOwn = ({ user_id: author }: Payload) => String(author) === String(currentUserId);
    return (answer.messages as Payload[]).find((message) => isNew(message) && isOwn(message) && isIt(message)) ?? null;
  };
