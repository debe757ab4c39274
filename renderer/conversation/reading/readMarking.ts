import { isWithin } from '../../../common/isWithin';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { showRead } from '../../chats/store/unreadState';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { inOrder } from '../../foundation/session/inOrder';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { isPersonThere } from '../../realtime/presence/personThere';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { retryWaitMs } from '../../server/lostAnswers/sendUntilKnown';
import { heldRooms } from '../store/heldRooms';
import { hasNewest, newestKnown, newestLoadedServerId, type Room } from './hasNewest';
import { isAllSeen } from './isAllSeen';
import { keepUntoldReads, noteReader, resumeKeptReads } from './keptReads';
import { debounceOf, readStateOf, recordOf, roomReadState, stopReadTimers, trailingOf } from './roomReadState';
import { releaseRoomRead } from './unreadMarks';

/**
 * When the server is told that the person has read a room. Whether it may be told, since it takes all of the room for read:
 * `isAllSeen`. Rooms that they keep unread: `unreadMarks`. What the end of the page leaves untold: `keptReads`.
 */

/** Every rendering, scroll and message asks for a room to be marked: the server is told at this pace. */
const DEBOUNCE_MS = 500;
const REQUEST_EVERY_MS = 60_000;

/** The list shows the room as read before the server has been told. */
const showRoomRead =
  (room: string): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), room);
    if (!chat || !(chat.unreadCount > 0 || chat.isUnread)) return;
    const { id, unreadCount, openUnreadCount } = chat;
    // Whoever comes back, to the window or to the end of the chat, finds the line above what came meanwhile.
    const isReturn = unreadCount > 0 && !openUnreadCount;
    dispatch(showRead(id, isReturn ? { openUnreadCount: unreadCount, newMessagesLineId: null } : {}));
  };

/** The other person of a direct chat sees the tick at once. */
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

/** With `isLast` the session or the page ends: there is no time to ask anything. */
const sendMarkRead =
  (room: string, isLast = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const record = recordOf(room);
    // In an outage, or right after it, the page may not know what has come. The next start does.
    if (isLast && (record.isUnsure || record.failures > 0)) {
      record.dirty = true;
      return;
    }
    stopReadTimers(room);
    record.dirty = false;
    // The server takes all of the room for read: what came after the person had turned away must stay unread.
    const isUnseen = () => newestKnown(getState(), room) > record.seenServerId;
    if (isUnseen()) return;
    record.pause = { since: Date.now(), ms: REQUEST_EVERY_MS };
    const newest = newestLoadedServerId(getState(), room);
    const stillSignedIn = whileSignedIn(getState);
    record.telling += 1;
    try {
      const tell = async () => {
        // It may have waited for its turn.
        if (isUnseen() || !(isLast || (await dispatch(isAllSeen(room))))) return false;
        // A connection that is lost from here on makes it so again.
        record.isUnsure = false;
        await chatService.markRead(getState().auth.sessionId, room);
        return true;
      };
      // What still waits when the session ends is never sent.
      const isTold = await (isLast ? tell() : inOrder(readStateOf(room), tell));
      if (!isTold) return;
      Object.assign(record, { failures: 0, toldServerId: newest, isMeant: false });
      const chat = stillSignedIn() && !heldRooms.has(room) ? findChatByRoomId(getState(), room) : undefined;
      // What was asked for before this may have called the room unread since, or still will.
      if (chat && newestKnown(getState(), room) <= record.seenServerId) dispatch(showRead(chat.id));
    } catch (failure) {
      // The person may have been taken out of the room meanwhile, or have left it unread.
      const isListed = findChatByRoomId(getState(), room) !== undefined;
      record.dirty = isListed && !isRefused(failure) && !heldRooms.has(room);
      if (!isListed || !stillSignedIn()) return;
      dispatch(handleCommonErr(failure, '[chat panel markRoomReadAsync]'));
      record.failures += 1;
      if (record.dirty) dispatch(tellLater(room, retryWaitMs(failure, record.failures)));
    } finally {
      record.telling -= 1;
      keepUntoldReads();
    }
  };

/** Tells the server later by itself, since nobody may look at the room again for long. */
const tellLater =
  (room: string, waitMs: number): AppThunk =>
  (dispatch) => {
    const record = recordOf(room);
    record.pause = { since: Date.now(), ms: waitMs };
    startSessionTimer(trailingOf(room), waitMs, () => record.dirty && dispatch(sendMarkRead(room)));
  };

const readNow =
  (room: string, isLast = false): AppThunk =>
  (dispatch) => {
    dispatch(fireInstantRead(room));
    void dispatch(sendMarkRead(room, isLast));
  };

function isReported(state: RootState, room: string): boolean {
  const { toldServerId, isUnsure } = recordOf(room);
  const chat = findChatByRoomId(state, room);
  const newest = newestLoadedServerId(state, room);
  if (toldServerId === null || isUnsure || newest === null || !chat || chat.unreadCount > 0 || chat.isUnread)
    return false;
  return newest <= toldServerId;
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
    dispatch(tellLater(room, since + ms - Date.now()));
    keepUntoldReads();
  };

/** The person sees the newest messages of the room. */
export const markRoomReadAsync =
  (roomId: Room): AppThunk =>
  (dispatch, getState) => {
    const hasFocus = KV.isOnFocus || document.hasFocus();
    if (!roomId || !hasFocus || !isPersonThere() || isPageCovered()) return;
    const room = String(roomId);
    const chat = findChatByRoomId(getState(), room);
    if (heldRooms.has(room) || (chat && !hasNewest(getState(), chat))) return;
    const record = recordOf(room);
    noteReader(getState());
    record.seenServerId = Math.max(record.seenServerId, newestKnown(getState(), room));
    if (!record.dirty && isReported(getState(), room)) return;
    record.dirty = true;
    // It stands unread at the person's other devices as well.
    if (chat?.isUnread && record.failures === 0) record.pause.ms = 0;
    dispatch(showRoomRead(room));
    stopSessionTimer(debounceOf(room));
    startSessionTimer(debounceOf(room), DEBOUNCE_MS, () => dispatch(afterQuiet(room)));
  };

/** The person turns away: what waits goes out. With `isLast` the page or the session ends as well. */
export const flushRoomRead =
  (roomId: Room, isLast = false): AppThunk =>
  (dispatch) => {
    const room = String(roomId);
    const { dirty = false, telling = 0 } = roomReadState.get(room) ?? {};
    // What is being told may still wait for what the server says of the room.
    const isWaiting = dirty || (isLast && telling > 0);
    if (isWaiting && !heldRooms.has(room)) dispatch(readNow(room, isLast));
  };

/**
 * The person has opened an unread room, or marked it read. `upTo` is a message that the page had heard of before it read the
 * newest ones: if it isn't among them, there is nothing of it to see.
 */
export const readRoomNow =
  (roomId: Room, upTo = 0): AppThunk =>
  (dispatch, getState) => {
    if (!roomId) return;
    const room = String(roomId);
    dispatch(releaseRoomRead(roomId));
    noteReader(getState());
    const record = recordOf(room);
    const seenServerId = Math.max(record.seenServerId, newestKnown(getState(), room), upTo);
    Object.assign(record, { seenServerId, isMeant: true });
    dispatch(readNow(room));
  };

/**
 * Tells of the reads that a lost connection, or the end of the last run, kept from the server. The page knows by then what
 * has come since, but for `isLast`, which leaves those of the last run to the next.
 */
export const flushAllReads =
  (isLast = false): AppThunk =>
  (dispatch, getState) => {
    if (!isLast) resumeKeptReads(getState());
    for (const room of roomReadState.keys()) dispatch(flushRoomRead(room, isLast));
  };
