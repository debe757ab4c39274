import { isWithin } from '../../../common/isWithin';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { showRead } from '../../chats/store/unreadState';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { inOrder } from '../../foundation/session/inOrder';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { isUserPresent } from '../../realtime/presence/userActivity';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { retryWaitMs } from '../../server/lostResponses/sendUntilKnown';
import { markedUnreadRooms } from '../store/markedUnreadRooms';
import { canMarkRead } from './canMarkRead';
import { hasNewest, newestKnown, newestLoadedServerId, type Room } from './hasNewest';
import {
  debounceTimerName,
  readStateOf,
  recordOf,
  roomReadState,
  stopReadTimers,
  trailingTimerName,
} from './roomReadState';
import { releaseRoomRead } from './unreadMarks';
import { recordReaderAccount, restoreUnreportedReads, saveUnreportedReads } from './unreportedReads';

/**
 * This file decides when to tell the server that the user has read a room. `canMarkRead` decides whether that is
 * allowed. `unreadMarks` handles the rooms that the user has marked as unread. `unreportedReads` saves the read rooms
 * that could not be reported before the page closed.
 */

/** Milliseconds to wait for further calls of `markRoomReadAsync`, for example when several messages arrive. */
const DEBOUNCE_MS = 500;
const REQUEST_EVERY_MS = 60_000;

/** Shows the room as read in the chat list, before the server knows that it was read. */
const showRoomRead =
  (room: string): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), room);
    if (!chat || !(chat.unreadCount > 0 || chat.isUnread)) return;
    const { id, unreadCount, openUnreadCount } = chat;
    // When the user returns to the window or scrolls back to the end, the "new messages" line appears above the
    // messages that they have missed.
    const isReturn = unreadCount > 0 && !openUnreadCount;
    dispatch(showRead(id, isReturn ? { openUnreadCount: unreadCount, newMessagesLineId: null } : {}));
  };

/** Uses the push connection to tell the other person in a direct chat at once that the user has read the messages. */
const fireInstantRead =
  (room: string): AppThunk =>
  (_dispatch, getState) => {
    const chat = findChatByRoomId(getState(), room);
    const newest = newestLoadedServerId(getState(), room);
    if (!chat || chat.isGroupChat || newest === null) return;
    try {
      tarnisPusher.triggerRead(room, newest);
    } catch (failure) {
      log.error(`[ChatPanel/readAck] _fireInstantRead ${(failure as Error)?.message}`);
    }
  };

/**
 * Reports to the server that a room was read. Set `isLast` when the session ends or the page closes, because there is
 * then no time to ask the server for new messages first.
 */
const sendMarkRead =
  (room: string, isLast = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const record = recordOf(room);
    // After a connection loss, this client may not know the newest messages. At the end of the session, there is no
    // time to ask for them. So the room is reported as read only after the next start.
    if (isLast && (record.isUnsure || record.failures > 0)) {
      record.dirty = true;
      return;
    }
    stopReadTimers(room);
    record.dirty = false;
    // The server always marks all messages of the room as read. So nothing is reported while there are messages that
    // the user hasn't seen.
    const isUnseen = () => newestKnown(getState(), room) > record.seenServerId;
    if (isUnseen()) return;
    record.pause = { since: Date.now(), ms: REQUEST_EVERY_MS };
    const newest = newestLoadedServerId(getState(), room);
    const stillSignedIn = whileSignedIn(getState);
    record.telling += 1;
    try {
      const tell = async () => {
        // Checks again for unseen messages, because one may have arrived while this request waited in the queue.
        if (isUnseen() || !(isLast || (await dispatch(canMarkRead(room))))) return false;
        // `isUnsure` is reset before the request. Otherwise, a connection loss during the request would be forgotten.
        record.isUnsure = false;
        await chatService.markRead(getState().auth.sessionId, room);
        return true;
      };
      // At the end of a session, the request is sent at once. If it waited for earlier requests, it would never be
      // sent.
      const isTold = await (isLast ? tell() : inOrder(readStateOf(room), tell));
      if (!isTold) return;
      Object.assign(record, { failures: 0, reportedServerId: newest, isMeant: false });
      const chat = stillSignedIn() && !markedUnreadRooms.has(room) ? findChatByRoomId(getState(), room) : undefined;
      // The response to an earlier request may have shown the chat as unread, so the chat is shown as read again.
      if (chat && newestKnown(getState(), room) <= record.seenServerId) dispatch(showRead(chat.id));
    } catch (failure) {
      // Tries again later, unless the server has refused the request, the chat is no longer listed, or the user has
      // marked it as unread.
      const isListed = findChatByRoomId(getState(), room) !== undefined;
      record.dirty = isListed && !isRefused(failure) && !markedUnreadRooms.has(room);
      if (!isListed || !stillSignedIn()) return;
      dispatch(handleCommonErr(failure, '[chat panel markRoomReadAsync]'));
      record.failures += 1;
      if (record.dirty) dispatch(reportLater(room, retryWaitMs(failure, record.failures)));
    } finally {
      record.telling -= 1;
      saveUnreportedReads();
    }
  };

/** Tells the server after `waitMs` that the room was read, even if the user doesn't look at the room again. */
const reportLater =
  (room: string, waitMs: number): AppThunk =>
  (dispatch) => {
    const record = recordOf(room);
    record.pause = { since: Date.now(), ms: waitMs };
    startSessionTimer(trailingTimerName(room), waitMs, () => record.dirty && dispatch(sendMarkRead(room)));
  };

const readNow =
  (room: string, isLast = false): AppThunk =>
  (dispatch) => {
    dispatch(fireInstantRead(room));
    void dispatch(sendMarkRead(room, isLast));
  };

function isReported(state: RootState, room: string): boolean {
  const { reportedServerId, isUnsure } = recordOf(room);
  const chat = findChatByRoomId(state, room);
  const newest = newestLoadedServerId(state, room);
  if (reportedServerId === null || isUnsure || newest === null || !chat || chat.unreadCount > 0 || chat.isUnread)
    return false;
  return newest <= reportedServerId;
}

const afterQuiet =
  (room: string): AppThunk =>
  (dispatch) => {
    const record = recordOf(room);
    if (!record.dirty) return;
    const { since, ms } = record.pause;
    if (!isWithin(ms, since)) {
      dispatch(readNow(room));
      return;
    }
    dispatch(fireInstantRead(room));
    dispatch(reportLater(room, since + ms - Date.now()));
    saveUnreportedReads();
  };

/** Called when the user sees the newest messages of the room. */
export const markRoomReadAsync =
  (roomId: Room): AppThunk =>
  (dispatch, getState) => {
    const hasFocus = KV.isOnFocus || document.hasFocus();
    if (!roomId || !hasFocus || !isUserPresent() || isPageCovered()) return;
    const room = String(roomId);
    const chat = findChatByRoomId(getState(), room);
    if (markedUnreadRooms.has(room) || (chat && !hasNewest(getState(), chat))) return;
    const record = recordOf(room);
    recordReaderAccount(getState());
    record.seenServerId = Math.max(record.seenServerId, newestKnown(getState(), room));
    if (!record.dirty && isReported(getState(), room)) return;
    record.dirty = true;
    // Reports an unread chat as read without the usual pause, because the user's other devices still show it as unread.
    if (chat?.isUnread && record.failures === 0) record.pause.ms = 0;
    dispatch(showRoomRead(room));
    stopSessionTimer(debounceTimerName(room));
    startSessionTimer(debounceTimerName(room), DEBOUNCE_MS, () => dispatch(afterQuiet(room)));
  };

/**
 * Called when the user stops reading a room, for example when the window loses the focus. Reports at once that the room
 * was read, if the server doesn't know this yet. Set `isLast` when the session ends or the page closes.
 */
export const flushRoomRead =
  (roomId: Room, isLast = false): AppThunk =>
  (dispatch) => {
    const room = String(roomId);
    const { dirty = false, telling = 0 } = roomReadState.get(room) ?? {};
    // A report that still waits in the queue is lost when the page closes. So the room is now reported without the
    // queue.
    const isWaiting = dirty || (isLast && telling > 0);
    if (isWaiting && !markedUnreadRooms.has(room)) dispatch(readNow(room, isLast));
  };

/**
 * Called when the user opens an unread room or marks it as read. `upTo` is the ID of the newest message that was known
 * before the room was loaded. This message counts as seen, even if it was deleted in the meantime.
 */
export const readRoomNow =
  (roomId: Room, upTo = 0): AppThunk =>
  (dispatch, getState) => {
    if (!roomId) return;
    const room = String(roomId);
    dispatch(releaseRoomRead(roomId));
    recordReaderAccount(getState());
    const record = recordOf(room);
    const seenServerId = Math.max(record.seenServerId, newestKnown(getState(), room), upTo);
    Object.assign(record, { seenServerId, isMeant: true });
    dispatch(readNow(room));
  };

/**
 * Tells the server about all rooms that the user has read, if it doesn't know this yet. The chat list must be loaded
 * first, because it shows which rooms have new messages. These aren't reported. Set `isLast` when the session ends or
 * the page closes.
 */
export const flushAllReads =
  (isLast = false): AppThunk =>
  (dispatch, getState) => {
    if (!isLast) restoreUnreportedReads(getState());
    for (const room of roomReadState.keys()) dispatch(flushRoomRead(room, isLast));
  };
