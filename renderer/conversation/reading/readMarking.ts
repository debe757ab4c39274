import { isWithin } from '../../../common/isWithin';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { serverIdOfKey } from '../../chats/store/messageKeys';
import { showRead, showUnread } from '../../chats/store/unreadState';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { inOrder } from '../../foundation/session/inOrder';
import {
  atSessionEnd,
  selectAccountKey,
  startSessionTimer,
  stopSessionTimer,
  whileSignedIn,
} from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';

import { isReadingRoom } from '../../notifications/notificationState';
import { announce } from '../../realtime/featureHooks';
import { isOvertaken, newestServerId } from '../../realtime/messages/messageOrder';
import { isPersonThere } from '../../realtime/presence/personThere';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { rereadRoomListFields } from '../../realtime/rooms/refreshRoom';
import { answered } from '../../server/answered';
import type { Chat } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { retryWaitMs } from '../../server/lostAnswers/sendUntilKnown';
import { heldRooms } from '../store/heldRooms';
import { keepReads, takeKeptReads } from './keptReads';

type Room = string | number | null | undefined;

/** Every rendering, scroll and message asks for a room to be marked: the server is told at this pace. */
const DEBOUNCE_MS = 500;
const REQUEST_EVERY_MS = 60_000;
/** An answer that took longer may be from before a sleep. */
const ANSWER_HOLDS_MS = 5000;

interface ReadRecord {
  /** For so long the server is told of nothing without anybody asking for it at once. */
  pause: { since: number; ms: number };
  /** How often telling it has failed since it last took a read. */
  failures: number;
  /** The server is still to be told of a read. */
  dirty: boolean;
  /** How many requests are telling it. */
  telling: number;
  /** Up to this message the server has the room for read. */
  toldServerId: number | null;
  /** The others may not have heard of that: it is told once more. */
  isUnsure: boolean;
  /** The person has opened the room, or marked it read: what was marked unread before is so no more. */
  isMeant: boolean;
  /** The newest message when the person last had the room before their eyes. */
  seenServerId: number;
  /** The server has told of the person's mark: when it then counts nothing unread, they have read the room elsewhere. */
  isMarkTold: boolean;
}

const roomReadState = new Map<string, ReadRecord>();
/** Whose records these are. */
let account: string | null = null;
/** The reads that the last run kept are among them. Until then they stay kept. */
let hasKeptReads = false;
globalThis.addEventListener?.('pagehide', keepUntoldReads);

/** Names what the server is told of how far the room is read. */
export const readStateOf = (room: string | number) => `read state ${room}`;
const debounceOf = (room: string) => `read ${room}`;
const trailingOf = (room: string) => `read later ${room}`;

function recordOf(room: string): ReadRecord {
  const record = roomReadState.get(room) ?? {
    pause: { since: 0, ms: 0 },
    failures: 0,
    dirty: false,
    telling: 0,
    toldServerId: null,
    isUnsure: false,
    isMeant: false,
    seenServerId: 0,
    isMarkTold: false,
  };
  roomReadState.set(room, record);
  return record;
}

export function newestLoadedServerId(state: RootState, roomId: Room): number | null {
  const keys = findChatByRoomId(state, roomId)?.messageIds ?? [];
  const newest = keys.findLast((key) => typeof state.messages.byId.get(key)?.serverId === 'number');
  return state.messages.byId.get(newest)?.serverId ?? null;
}

/** The chat's newest messages are loaded, and none that the page has heard of is missing. */
export const hasNewest = (state: RootState, chat: Chat): boolean =>
  !chat.isDirty && !chat.isBottomScroll && !isOvertaken(chat, { serverId: newestLoadedServerId(state, chat.teamId) });

/** The newest message that the page has heard of, loaded or not. */
function newestKnown(state: RootState, room: string): number {
  const chat = findChatByRoomId(state, room);
  return Math.max(chat ? newestServerId(chat) : 0, newestLoadedServerId(state, room) ?? 0);
}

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

/** The person has read the chat up to this message, and the server may not know it yet. */
export function isReadUntold({ teamId, lastMsgId }: Pick<Chat, 'teamId' | 'lastMsgId'>): boolean {
  const record = roomReadState.get(String(teamId));
  const isUntold = record && (record.dirty || record.telling > 0);
  return isUntold === true && (serverIdOfKey(lastMsgId) ?? 0) <= record.seenServerId;
}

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

/**
 * Of so many unread messages, some are no newer than what the server was told to be read: the person has marked them, at a
 * device that this one didn't hear from. Only the messages that are loaded can be counted.
 */
function isMark(state: RootState, room: string, unreadCount: number, told: number | null): boolean {
  const loaded = (findChatByRoomId(state, room)?.messageIds ?? []).map((key) => state.messages.byId.get(key));
  if (told === null || !loaded.some((message) => message?.serverId && message.serverId <= told)) return false;
  const isOwn = (userId: unknown) => String(userId) === String(state.auth.currentUserId);
  const newer = loaded.filter((message) => (message?.serverId ?? 0) > told && !message?.threadOnly);
  return unreadCount > newer.filter((message) => !isOwn(message?.userId)).length;
}

/** A server that refuses to say how a room stands may take the read all the same. */
function nothingIfRefused(failure: unknown): { last_message_id?: null; unread_count?: number } {
  if (isRefused(failure)) return {};
  throw failure;
}

/**
 * The server takes all of a room for read: also what came while this device slept, or heard nothing, and what was marked
 * unread elsewhere meanwhile. So it is asked first what it would take.
 */
const isAllSeen =
  (room: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const askedAt = Date.now();
    const ask = async () => {
      // Another device may read the room meanwhile: the count is from before that.
      const told = recordOf(room).toldServerId;
      const there = await chatService.getRoom(getState().auth.sessionId, room).catch(nothingIfRefused);
      return { told, there: answered(there) };
    };
    let answer = await ask();
    if (stillSignedIn() && !isWithin(ANSWER_HOLDS_MS, askedAt)) answer = await ask();
    const record = roomReadState.get(room);
    // The person may have left the room meanwhile.
    if (!stillSignedIn() || heldRooms.has(room) || !record) return false;
    const { told, there } = answer;
    const { seenServerId, isMeant } = record;
    if (Number(there.last_message_id ?? 0) > seenServerId) {
      dispatch(rereadRoomListFields(room, { unread: true, lastMessage: true }));
      return false;
    }
    // One has come since the answer was given.
    if (newestKnown(getState(), room) > seenServerId) return false;
    const unreadCount = there.unread_count ?? 0;
    if (isMeant || !isMark(getState(), room, unreadCount, told)) return true;
    const chat = findChatByRoomId(getState(), room);
    dispatch(followUnreadMark(room, true));
    if (chat) dispatch(showUnread(chat.id, unreadCount));
    return false;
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
    stopSessionTimer(debounceOf(room));
    stopSessionTimer(trailingOf(room));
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
        await chatService.markRead(getState().auth.sessionId, room);
        return true;
      };
      // What still waits when the session ends is never sent.
      const isTold = await (isLast ? tell() : inOrder(readStateOf(room), tell));
      if (!isTold) return;
      Object.assign(record, { failures: 0, toldServerId: newest, isUnsure: false, isMeant: false });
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

function isReported(state: RootState, room: string, { toldServerId, isUnsure }: ReadRecord): boolean {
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
    account = selectAccountKey(getState());
    record.seenServerId = Math.max(record.seenServerId, newestKnown(getState(), room));
    if (!record.dirty && isReported(getState(), room, record)) return;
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

export const releaseRoomRead =
  (roomId: Room): AppThunk =>
  () =>
    void heldRooms.delete(String(roomId));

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
    account = selectAccountKey(getState());
    const record = recordOf(room);
    const seenServerId = Math.max(record.seenServerId, newestKnown(getState(), room), upTo);
    Object.assign(record, { seenServerId, isMeant: true });
    dispatch(readNow(room));
  };

/** Leaves a room unread until it is opened again. Gives whether the server was still to be told of an earlier read. */
export const holdRoomRead =
  (roomId: Room): AppThunk<boolean> =>
  () => {
    if (!roomId) return false;
    const room = String(roomId);
    heldRooms.add(room);
    stopSessionTimer(debounceOf(room));
    stopSessionTimer(trailingOf(room));
    const record = roomReadState.get(room);
    const wasUntold = record?.dirty === true;
    if (record) Object.assign(record, { dirty: false, toldServerId: null, isMeant: false, isMarkTold: false });
    return wasUntold;
  };

/**
 * The server counts unread messages in the room. That is a mark of the person, made here or at another device, when it says
 * so, or had already heard that they have read all that there is.
 */
export const followUnreadMark =
  (roomId: Room, isMarked = false): AppThunk =>
  (dispatch, getState) => {
    const room = String(roomId);
    const { dirty, telling, toldServerId } = recordOf(room);
    const isTold = toldServerId !== null && toldServerId >= newestKnown(getState(), room);
    const isAllTold = isTold && !dirty && telling === 0;
    const isShown = isReadingRoom(getState(), findChatByRoomId(getState(), room)?.id);
    if (!heldRooms.has(room)) {
      if (!isMarked && !(isAllTold && isShown)) return;
      dispatch(holdRoomRead(room));
    }
    recordOf(room).isMarkTold = true;
    // What mentions the person there is unread again as well.
    void dispatch(announce('mentionsChanged', { roomId: room }));
  };

/** The server counts so many unread messages in a room whose newest ones are loaded. */
export const followUnreadCount =
  (roomId: Room, unreadCount: number): AppThunk =>
  (dispatch, getState) => {
    const told = recordOf(String(roomId)).toldServerId;
    if (isMark(getState(), String(roomId), unreadCount, told)) dispatch(followUnreadMark(roomId, true));
  };

/** The room has been read, here or at another device. */
export const roomIsRead =
  (roomId: Room): AppThunk =>
  (dispatch, getState) => {
    const room = String(roomId);
    const record = roomReadState.get(room);
    if (!record) return;
    if (record.isMarkTold) dispatch(releaseRoomRead(roomId));
    record.toldServerId = newestLoadedServerId(getState(), room);
  };

/** The person is no longer in the room: once they are back, they have seen nothing of what came meanwhile. */
export const forgetRoomRead =
  (roomId: Room): AppThunk =>
  (dispatch) => {
    const room = String(roomId);
    dispatch(holdRoomRead(room));
    dispatch(releaseRoomRead(room));
    roomReadState.delete(room);
  };

/** The room could not be left unread: what was read before is so again. */
export const resumeRoomRead =
  (roomId: Room, wasUntold: boolean): AppThunk =>
  (dispatch, getState) => {
    dispatch(releaseRoomRead(roomId));
    const room = String(roomId);
    // Only the answer may have been lost: then the server has the room unread until it is told again.
    Object.assign(recordOf(room), { toldServerId: null }, wasUntold && { dirty: true });
    if (isReadingRoom(getState(), findChatByRoomId(getState(), room)?.id)) dispatch(markRoomReadAsync(roomId));
    else dispatch(flushRoomRead(roomId));
  };

/** A window that closes, or is killed, ends its requests: the next start tells what they were to tell. */
function keepUntoldReads(): void {
  if (!account) return;
  const untold = new Map(hasKeptReads ? [] : takeKeptReads(account));
  for (const [room, { dirty, telling, seenServerId }] of roomReadState) {
    if (dirty || telling > 0) untold.set(room, seenServerId);
  }
  keepReads(account, [...untold]);
}

/**
 * Tells of the reads that a lost connection, or the end of the last run, kept from the server. The page knows by then what
 * has come since, but for `isLast`, which leaves those of the last run to the next.
 */
export const flushAllReads =
  (isLast = false): AppThunk =>
  (dispatch, getState) => {
    if (!isLast) {
      account = selectAccountKey(getState());
      for (const [room, seenServerId] of takeKeptReads(account ?? '')) {
        const record = recordOf(room);
        if (seenServerId > record.seenServerId) Object.assign(record, { seenServerId, dirty: true });
      }
      hasKeptReads = true;
    }
    for (const room of roomReadState.keys()) dispatch(flushRoomRead(room, isLast));
  };

/**
 * After a lost connection nobody can be sure that the others have heard of a read: each room is told of once more. What the
 * person has marked unread stays so.
 */
export function resetRoomReadState(): void {
  for (const record of roomReadState.values()) Object.assign(record, { isUnsure: true, isMeant: false });
}

atSessionEnd(() => {
  // The page goes on, and what it is telling arrives.
  for (const record of roomReadState.values()) record.telling = 0;
  keepUntoldReads();
  roomReadState.clear();
  account = null;
  hasKeptReads = false;
});
