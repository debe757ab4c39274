import type { AppThunk } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { numberOrNull } from '../../server/chatAdapters/valueRules';
import { updateChat } from '../lifecycle/chatUpdates';
import { setChatOverlay } from './chatOverlay';
import { findChatByRoomId } from './findChatByRoomId';

type Id = number | string | null | undefined;

const MAX_REMEMBERED = 1000;
const remembered = new Set<string>();

/**
 * When the user confirms a message, both the response and an event report this. Returns true only for the first report,
 * so that the message is counted only once.
 */
export function rememberImportantAck(userId: Id, roomId: Id, messageId: Id): boolean {
  const room = numberOrNull(roomId);
  const message = numberOrNull(messageId);
  if (room === null || message === null) return false;
  const key = `${userId ?? ''}:${room}:${message}`;
  if (remembered.has(key)) return false;
  remembered.add(key);
  const [oldest] = remembered;
  if (remembered.size > MAX_REMEMBERED && oldest) remembered.delete(oldest);
  return true;
}

/** Called at sign-out, because rooms and messages of another company can have the same IDs. */
export const forgetImportantAcks = (): void => remembered.clear();

function decrementImportantCount(chat: Pick<Chat, 'importantMessageCount'>) {
  const count = typeof chat.importantMessageCount === 'number' ? chat.importantMessageCount : 0;
  const importantMessageCount = Math.max(count - 1, 0);
  return { importantMessageCount, hasImportantMessages: importantMessageCount > 0 };
}

function decrementReadReceiptCount(chat: Pick<Chat, 'readReceiptMessageCount'>) {
  const readReceiptMessageCount = Math.max(chat.readReceiptMessageCount - 1, 0);
  return { readReceiptMessageCount, hasReadReceiptMessages: readReceiptMessageCount > 0 };
}

const countAck =
  (decrement: (chat: Chat) => Partial<Chat>) =>
  ({ roomId, messageId }: { roomId: Id; messageId: Id }): AppThunk<boolean> =>
  (dispatch, getState) => {
    const state = getState();
    const chat = findChatByRoomId(state, numberOrNull(roomId));
    if (!chat || !rememberImportantAck(state.auth.currentUserId, roomId, messageId)) return false;
    const fields = decrement(chat);
    setChatOverlay(chat.id, fields);
    dispatch(updateChat({ id: chat.id, ...fields }));
    return true;
  };

/**
 * Called when the user has confirmed an important message. Lowers the chat's number of unconfirmed messages. Returns
 * false if the message was already counted, or if the chat is unknown.
 */
export const importantMessageAcked = countAck(decrementImportantCount);

/** Like `importantMessageAcked`, for a message whose sender has requested a read receipt. */
export const readReceiptAcked = countAck(decrementReadReceiptCount);

export const clearRoomImportantCount =
  ({ roomId }: { roomId: Id }): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), numberOrNull(roomId));
    if (!chat?.hasImportantMessages && !((chat?.importantMessageCount ?? 0) > 0)) return;
    dispatch(updateChat({ id: (chat as Chat).id, importantMessageCount: 0, hasImportantMessages: false }));
  };
