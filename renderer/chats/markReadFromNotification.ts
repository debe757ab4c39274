import { confirmMessageAsync } from '../conversation/changes/confirmMessageAsync';
import { readRoomNow } from '../conversation/reading/readMarking';
import { log } from '../foundation/log/log';
import type { AppThunk, RootState } from '../foundation/store/store';

import { findChatByRoomId } from './store/findChatByRoomId';
import { findMessageKeyByRoomAndTime } from './store/messageKeys';
import { showRead } from './store/unreadState';

type Id = string | number;

/** Data of the message that a notification shows. Numbers and booleans may have been converted to text. */
interface NotifiedMessage {
  teamId?: Id;
  messageId?: string;
  serverMessageId?: Id;
  createdAt?: Id;
  isImportantMsg?: unknown;
  isReadReceiptMsg?: unknown;
}

const TAG = '[ChatPanel/notificationRead]';

const isSet = (value: unknown): boolean =>
  typeof value === 'string'
    ? ['true', '1', 'yes'].includes(value.trim().toLowerCase())
    : value === true || Number(value) > 0;

function serverIdOf(
  state: RootState,
  { teamId, messageId, serverMessageId, createdAt }: NotifiedMessage,
): number | null {
  const { byId } = state.messages;
  const byTime = findMessageKeyByRoomAndTime(state, teamId, createdAt);
  const ids = [Number(serverMessageId), byId.get(messageId)?.serverId, byId.get(byTime)?.serverId];
  return ids.find((id) => id && id > 0) ?? null;
}

/**
 * Called when the user has read a message in its notification. Marks the chat as read, and confirms the message if its
 * sender has asked for that.
 */
export const markReadFromNotification =
  (notified: NotifiedMessage): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { teamId: roomId, isImportantMsg, isReadReceiptMsg } = notified;
    if (!roomId) log.error(`${TAG} markReadFromNotification: no teamId`);
    if (!roomId || !getState().auth.sessionId) return;
    const chat = findChatByRoomId(getState(), roomId);
    if (chat && (chat.unreadCount > 0 || chat.isUnread)) dispatch(showRead(chat.id));
    const serverId = serverIdOf(getState(), notified);
    // `readRoomNow` retries, so that a failed request doesn't leave the room unread on the server.
    dispatch(readRoomNow(roomId));
    if (!(isSet(isImportantMsg) || isSet(isReadReceiptMsg))) return;
    if (!serverId) {
      log.info(`${TAG} mark-as-read: no server message id resolved; room marked read only`);
      return;
    }
    try {
      await dispatch(confirmMessageAsync(roomId, serverId, { isImportant: isSet(isImportantMsg) }));
    } catch (failure) {
      log.error(`${TAG} acknowledgeMessage ${(failure as Error)?.message}`);
    }
  };
