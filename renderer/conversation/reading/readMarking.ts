import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../realtime/session/sessionLife';
import { chatService } from '../../server/chatService/chatService';
import { failWhileServerDown } from '../../server/connectivity/failWhileServerDown';
import { handleCommonErr } from '../../server/handleCommonErr';

type Room = string | number | null | undefined;

/** Every rendering, scroll and message asks for a room to be marked: the server is told at this pace. */
const DEBOUNCE_MS = 500;
const REQUEST_EVERY_MS = 60_000;

interface ReadRecord {
  /** When the server was last told. */
  lastHttpAt: number;
  /** It is still to be told of a read. */
  dirty: boolean;
  /** The newest loaded message when it was last told. */
  reportedServerId: number | null;
}

const records = new Map<string, ReadRecord>();
/** Rooms that the person has marked unread: looking at them changes nothing. */
const held = new Set<string>();

const debounceOf = (room: string) => `read ${room}`;
const trailingOf = (room: string) => `read later ${room}`;

function recordOf(room: string): ReadRecord {
  const record = records.get(room) ?? { lastHttpAt: 0, dirty: false, reportedServerId: null };
  records.set(room, record);
  return record;
}

export function newestLoadedServerId(state: RootState, roomId: Room): number | null {
  const keys = findChatByRoomId(state, roomId)?.messageIds ?? [];
  const newest = keys.findLast((key) => typeof state.messages.byId.get(key)?.serverId === 'number');
  return state.messages.byId.get(newest)?.serverId ?? null;
}

/** The other person of a direct chat sees the tick at once. */
const tellOtherPerson =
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

const tellServer =
  (room: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const record = recordOf(room);
    stopSessionTimer(debounceOf(room));
    stopSessionTimer(trailingOf(room));
    Object.assign(record, { dirty: false, lastHttpAt: Date.now() });
    const newest = newestLoadedServerId(getState(), room);
    const stillSignedIn = whileSignedIn(getState);
    try {
      failWhileServerDown();
      await chatService.markRead(getState().auth.sessionId, room);
      record.reportedServerId = newest;
    } catch (failure) {
      record.dirty = true;
      if (stillSignedIn()) dispatch(handleCommonErr(failure, '[chat panel markRoomReadAsync]'));
    }
  };

const readNow =
  (room: string): AppThunk =>
  (dispatch) => {
    dispatch(tellOtherPerson(room));
    void dispatch(tellServer(room));
  };

function isReported(state: RootState, room: string, { reportedServerId }: ReadRecord): boolean {
  const chat = findChatByRoomId(state, room);
  const newest = newestLoadedServerId(state, room);
  if (reportedServerId === null || newest === null || !chat || chat.unreadCount > 0 || chat.isUnread) return false;
  return newest <= reportedServerId;
}

const afterQuiet =
  (room: string): AppThunk =>
  (dispatch) => {
    const record = recordOf(room);
    if (!record.dirty) return;
    const wait = record.lastHttpAt + REQUEST_EVERY_MS - Date.now();
    if (wait <= 0) {
      dispatch(readNow(room));
      return;
    }
    dispatch(tellOtherPerson(room));
    startSessionTimer(trailingOf(room), wait, () => record.dirty && dispatch(tellServer(room)));
  };

/** The person sees the room. */
export const markRoomReadAsync =
  (roomId: Room): AppThunk =>
  (dispatch, getState) => {
    if (!roomId || (!KV.isOnFocus && !document.hasFocus())) return;
    const room = String(roomId);
    if (held.has(room)) return;
    const record = recordOf(room);
    if (!record.dirty && isReported(getState(), room, record)) return;
    record.dirty = true;
    stopSessionTimer(debounceOf(room));
    startSessionTimer(debounceOf(room), DEBOUNCE_MS, () => dispatch(afterQuiet(room)));
  };

/** The person turns away: what waits goes out. */
export const flushRoomRead =
  (roomId: Room): AppThunk =>
  (dispatch) => {
    const room = String(roomId);
    if (records.get(room)?.dirty && !held.has(room)) dispatch(readNow(room));
  };

export const releaseRoomRead =
  (roomId: Room): AppThunk =>
  () =>
    void held.delete(String(roomId));

/** The person has opened an unread room, or marked it read. */
export const readRoomNow =
  (roomId: Room): AppThunk =>
  (dispatch) => {
    if (!roomId) return;
    dispatch(releaseRoomRead(roomId));
    dispatch(readNow(String(roomId)));
  };

/** Leaves a room unread until it is opened again. */
export const holdRoomRead =
  (roomId: Room): AppThunk =>
  () => {
    if (!roomId) return;
    const room = String(roomId);
    held.add(room);
    stopSessionTimer(debounceOf(room));
    stopSessionTimer(trailingOf(room));
    const record = records.get(room);
    if (record) Object.assign(record, { dirty: false, reportedServerId: null });
  };

/** Tells of the reads that a lost connection kept from the server. */
export const flushAllReads = (): AppThunk => (dispatch) => {
  for (const room of records.keys()) dispatch(flushRoomRead(room));
};

export function resetRoomReadState(): void {
  records.clear();
  held.clear();
}
