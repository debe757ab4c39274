import { log } from '../../foundation/log/log';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { tarnisPusher } from '../pusher/tarnisPusher';
import { tarnisRealtimeSliceActions } from '../state/tarnisRealtimeSlice';
import { inUseSeconds, isLockedOrAsleep } from './activityTracker';

type Timer = ReturnType<typeof setTimeout>;

/** Maximum number of presence channels. The user appears online only in the rooms of these channels. */
export const PRESENCE_ROOM_CAP = 60;
const PRESENCE_SUBSCRIBE_STAGGER_MS = 50;
const PRESENCE_REJOIN_DELAY_MS = 30_000;

let waitingJoins: Timer[] = [];
let rejoinTimer: Timer | undefined;
let wasConnected = false;
let isConnected = false;
/** True when the page has left the presence channels because the connection was lost while the user was inactive. */
let isParked = false;

function cancelWaitingJoins(): void {
  for (const timer of waitingJoins) clearTimeout(timer);
  waitingJoins = [];
}

export function selectOpenRoomId({ chats, navigation }: RootState): string | null {
  const roomId = chats.byId.get(navigation.selectedChatId)?.teamId;
  return roomId ? String(roomId) : null;
}

/** Returns the rooms with the latest messages, newest first. */
function topPresenceRooms(state: RootState): string[] {
  const latest = new Map<string, number>();
  for (const chat of state.chats.byId.rows()) {
    if (!chat.teamId) continue;
    const room = String(chat.teamId);
    latest.set(room, Math.max(latest.get(room) ?? 0, Number(chat.lastMsgCreatedAt) || 0));
  }
  const rooms = [...latest].sort(([, a], [, b]) => b - a);
  return rooms.slice(0, PRESENCE_ROOM_CAP).map(([room]) => room);
}

function joinAll(rooms: readonly string[]): void {
  if (tarnisPusher.signsOffInBatches()) {
    for (const room of rooms) tarnisPusher.subscribePresence(room);
    return;
  }
  // If the server can't authorize several channels in one request, the page joins them one after the other.
  const [first, ...others] = rooms;
  tarnisPusher.subscribePresence(first);
  waitingJoins = others.map((room, index) =>
    setTimeout(() => tarnisPusher.subscribePresence(room), (index + 1) * PRESENCE_SUBSCRIBE_STAGGER_MS),
  );
}

/**
 * Joins the presence channels of the rooms with the latest messages, and leaves all others except the open room's. A
 * presence channel shows who in a room is online.
 */
export const syncPresenceSubscriptions = (): AppThunk => (dispatch, getState) => {
  cancelWaitingJoins();
  if (isParked) {
    log.info('[Presence/subs] sync waits — nobody is at this desktop since the reconnect');
    return;
  }
  const wanted = topPresenceRooms(getState());
  const joined = tarnisPusher.getPresenceRoomIds();
  const unavailable = tarnisPusher.getPresenceUnavailableRoomIds();
  const openRoom = selectOpenRoomId(getState());
  const unwanted = joined.filter((room) => !wanted.includes(room));
  for (const room of unwanted) {
    if (room === openRoom) continue;
    tarnisPusher.unsubscribePresence(room);
    dispatch(tarnisRealtimeSliceActions.untrackRoomSub({ roomId: room }));
  }
  const added = wanted.filter((room) => !joined.includes(room) && !unavailable.includes(room));
  for (const roomId of wanted.toReversed()) {
    dispatch(tarnisRealtimeSliceActions.trackRoomSub({ roomId, cap: PRESENCE_ROOM_CAP }));
  }
  log.info(
    `[Presence/subs] sync: covered=${wanted.length} new=${added.length} dropped=${unwanted.length} overCap=${unavailable.length}`,
  );
  joinAll(added);
};

const rejoinPresenceAfterReconnect = (): AppThunk => (dispatch, getState) => {
  clearTimeout(rejoinTimer);
  if (!isParked) return;
  isParked = false;
  log.info('[Presence/subs] joining presence channels again after the reconnect');
  dispatch(syncPresenceSubscriptions());
  tarnisPusher.subscribePresence(selectOpenRoomId(getState()));
};

const onConnected = (): AppThunk => (dispatch) => {
  wasConnected = true;
  isConnected = true;
  if (!isParked) return;
  if (inUseSeconds() > 0) {
    dispatch(rejoinPresenceAfterReconnect());
    return;
  }
  clearTimeout(rejoinTimer);
  if (isLockedOrAsleep()) {
    log.info('[Presence/subs] socket back while locked or asleep — presence waits for the person');
    return;
  }
  rejoinTimer = setTimeout(() => dispatch(rejoinPresenceAfterReconnect()), PRESENCE_REJOIN_DELAY_MS);
};

function onLost(): void {
  isConnected = false;
  clearTimeout(rejoinTimer);
  if (!wasConnected || isParked || inUseSeconds() > 0) return;
  cancelWaitingJoins();
  const rooms = tarnisPusher.getPresenceRoomIds();
  for (const room of rooms) tarnisPusher.unsubscribePresence(room);
  isParked = true;
  log.info(
    `[Presence/subs] socket lost with nobody at this desktop — ${rooms.length} presence channels wait for the reconnect`,
  );
}

/**
 * If the connection is lost while the user is inactive, leaves the presence channels. After the reconnect, joins them
 * again when the user is active. If the screen isn't locked, this takes half a minute at most.
 */
export const presenceConnectionChanged =
  (state: string): AppThunk =>
  (dispatch) => {
    if (state === 'connected') dispatch(onConnected());
    else onLost();
  };

export const presenceActivityResumed = (): AppThunk => (dispatch) => {
  if (isParked && isConnected) dispatch(rejoinPresenceAfterReconnect());
};

export const stopPresenceSubscriptions = (): AppThunk => () => {
  cancelWaitingJoins();
  clearTimeout(rejoinTimer);
  isParked = false;
  wasConnected = false;
  isConnected = false;
};
