import { isWithin } from '../../../common/isWithin';
import { log } from '../../foundation/log/log';
import { atSessionEnd, selectAccountKey, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { toScheduledMessage } from '../../server/chatAdapters/messageExtras';
import type { ScheduledMessage } from '../../server/chatAdapters/records';
import { eachOf, type Payload } from '../../server/chatAdapters/valueRules';
import { listScheduledMessages } from '../../server/chatService/composerExtras';
import { returnCorrectionsToComposer } from './savedCorrections';
import { roomScheduledLoaded, roomScheduledLoadFailed, roomScheduledLoadStarted } from './scheduledSlice';
import { updatePendingScheduled } from './updatePendingScheduled';

const FRESH_MS = 60_000;
/**
 * Milliseconds between the time of a scheduled message and the next request for the list, so that the server can send
 * the message first.
 */
const LOOK_AFTER_DUE_MS = 5000;
const WATCHED_AHEAD_MS = 21_600_000;

type RoomId = number | string;

const loads = new Map<string, Promise<void>>();
/**
 * Counts the changes of scheduled messages on this device, keyed by room. If the count changes while the list is being
 * loaded, the response is outdated.
 */
const changes = new Map<string, number>();
const loadedAt = new Map<string, number>();
const dueTimers = new Map<string, ReturnType<typeof setTimeout>>();
/**
 * Account for which the server has sent an event about changed scheduled messages. Such a server reports each change,
 * so these messages are no longer reloaded by timer.
 */
let accountWithEvents: string | null = null;

export function resetScheduledState(): void {
  stopDueTimers();
  loads.clear();
  changes.clear();
  loadedAt.clear();
  accountWithEvents = null;
}
atSessionEnd(resetScheduledState);

function stopDueTimers(): void {
  for (const timer of dueTimers.values()) clearTimeout(timer);
  dueTimers.clear();
}

export function recordScheduledChange(roomId: RoomId): void {
  const room = String(roomId);
  changes.set(room, (changes.get(room) ?? 0) + 1);
}

/** Reloads a room's scheduled messages shortly after the next one is due, if that is within six hours. */
const watchNextDue =
  (roomId: RoomId, items: readonly ScheduledMessage[]): AppThunk =>
  (dispatch, getState) => {
    const room = String(roomId);
    clearTimeout(dueTimers.get(room));
    dueTimers.delete(room);
    if (accountWithEvents !== null && accountWithEvents === selectAccountKey(getState())) return;
    const waiting = items.filter(({ status }) => status === 'scheduled' || status === 'sending');
    const wait = Math.min(...waiting.flatMap(({ sendAt }) => sendAt ?? [])) - Date.now();
    if (wait > WATCHED_AHEAD_MS) return;
    // While the server fails to send an overdue message, the list is requested only once a minute, and not every few
    // seconds.
    const delay = wait < -FRESH_MS ? FRESH_MS : Math.max(wait, 0) + LOOK_AFTER_DUE_MS;
    const timer = setTimeout(() => dispatch(loadScheduledAsync(roomId)), delay);
    dueTimers.set(room, timer);
  };

const load =
  (roomId: RoomId): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const room = String(roomId);
    const stillSignedIn = whileSignedIn(getState);
    const changesBefore = changes.get(room);
    dispatch(roomScheduledLoadStarted(roomId));
    try {
      const response = await listScheduledMessages(getState().auth.sessionId, roomId);
      if (!stillSignedIn() || changes.get(room) !== changesBefore) return;
      if (!response) {
        dispatch(roomScheduledLoadFailed({ roomId, error: null }));
        return;
      }
      const items = eachOf(response.scheduled_messages, toScheduledMessage);
      dispatch(roomScheduledLoaded({ roomId, items, hasMore: response.has_more }));
      dispatch(returnCorrectionsToComposer(roomId));
      dispatch(updatePendingScheduled(Number(roomId), items));
      loadedAt.set(room, Date.now());
      dispatch(watchNextDue(roomId, items));
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.warn('[scheduled/load]', describeFailure(failure));
      dispatch(roomScheduledLoadFailed({ roomId, error: toServerRefusal(failure).message }));
    }
  };

/** Loads a room's scheduled messages. Simultaneous calls share one request. */
export const loadScheduledAsync =
  (roomId: RoomId): AppThunk<Promise<void>> =>
  (dispatch) => {
    const room = String(roomId);
    const running = loads.get(room);
    if (running) return running;
    const run = dispatch(load(roomId)).finally(() => {
      if (loads.get(room) === run) loads.delete(room);
    });
    loads.set(room, run);
    return run;
  };

/**
 * Reloads the scheduled messages after a change. A request that began before the change isn't reused, because its
 * response may be outdated.
 */
export const reloadScheduled =
  (roomId: RoomId): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    await loads.get(String(roomId));
    if (stillSignedIn()) await dispatch(loadScheduledAsync(roomId));
  };

export const isLoadingScheduled = (roomId: RoomId): boolean => loads.has(String(roomId));

export const loadScheduledIfStaleAsync =
  (roomId: RoomId): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const room = String(roomId);
    const readAt = loadedAt.get(room);
    const isReady = getState().scheduled.byRoom[room]?.status === 'ready' && readAt !== undefined;
    const isTold = accountWithEvents !== null && accountWithEvents === selectAccountKey(getState());
    const isFresh = isReady && (isTold || isWithin(FRESH_MS, readAt));
    if (isLoadingScheduled(roomId) || !isFresh) await dispatch(loadScheduledAsync(roomId));
  };

/**
 * Called when the server reports changed scheduled messages. Rooms whose scheduled messages were never loaded are
 * ignored.
 */
export const onScheduledMessagesChanged =
  (payload: Payload): AppThunk =>
  (dispatch, getState) => {
    const roomId = Number(payload.room_id ?? payload.roomId);
    if (!(roomId > 0)) return;
    const account = selectAccountKey(getState());
    if (account !== null && account !== accountWithEvents) {
      accountWithEvents = account;
      stopDueTimers();
    }
    if (getState().scheduled.byRoom[roomId]) void dispatch(reloadScheduled(roomId));
  };
onRealtime('scheduledMessagesChanged', onScheduledMessagesChanged);

const refreshScheduledAfterReconnect = (): AppThunk => (dispatch, getState) => {
  const { chats, navigation, scheduled } = getState();
  loadedAt.clear();
  const shown = [chats.byId.get(navigation.selectedChatId)?.teamId, scheduled.panel?.roomId];
  for (const roomId of new Set(shown)) {
    if (roomId != null && scheduled.byRoom[roomId]) void dispatch(reloadScheduled(roomId));
  }
};
onRealtime('othersStale', refreshScheduledAfterReconnect);
