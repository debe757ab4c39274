import { selectAccountKey } from '../../auth/authSelectors';
import { selectBootstrapAppConfig } from '../../bootstrap/bootstrapSelectors';
import { isWindowFocused } from '../../foundation/isWindowFocused';
import { log } from '../../foundation/log/log';
import { readLatest, startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { announce, hooksOf } from '../featureHooks';
import { selectOpenRoomId } from '../presence/presenceSubscriptions';
import { reconnectWaitMs } from '../pusher/pusherRetries';
import { refreshChatConfig } from './chatConfig';
import { forgetReadReceiptSeed, seedReadReceipts } from './openRoom';

/** Loads the messages of the open room again, with one request at a time. Resolves to false when that fails. */
export const resyncOpenRoomAfterReconnect = (): AppThunk<Promise<boolean>> => (dispatch, getState) => {
  if (!selectAccountKey(getState()) || !getState().navigation.selectedChatId) return Promise.resolve(true);
  return readLatest('open room', getState, () => dispatch(announce('openRoomStale', { markRead: isWindowFocused() })));
};

/** False for users without chat. They have a push connection too, but no rooms to load. */
const hasChat = (state: RootState) => Boolean(state.auth.sessionId) && selectBootstrapAppConfig('chat')(state) !== null;

/** Loads data from the server. Resolves to false if the request has failed and must be repeated later. */
type Load = AppThunk<Promise<boolean>>;

const loadOpenMembers: Load = async (dispatch, getState) => {
  const openRoomId = selectOpenRoomId(getState());
  return !openRoomId || dispatch(seedReadReceipts(openRoomId));
};

/** Calls `read` at once, and repeats it later until it resolves to true. */
export const loadUntilDone =
  (name: string, read: Load, failures = 0): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    stopSessionTimer(name);
    const stillSignedIn = whileSignedIn(getState);
    if ((await dispatch(read)) || !stillSignedIn()) return;
    startSessionTimer(name, reconnectWaitMs(failures + 1), () => dispatch(loadUntilDone(name, read, failures + 1)));
  };

/**
 * Loads data again that may be outdated because of missed events. `isFull` is true after a lost connection. Otherwise,
 * only rooms, threads and messages are loaded.
 */
const reloadOutdated =
  (isFull: boolean): AppThunk =>
  (dispatch, getState) => {
    const loads: Record<string, Load[]> = {};
    if (hasChat(getState())) {
      loads.rooms = hooksOf('roomListStale');
      if (isFull) {
        forgetReadReceiptSeed();
        loads.members = [loadOpenMembers];
        loads.config = [refreshChatConfig()];
        loads.others = hooksOf('othersStale');
      }
      loads.threads = hooksOf('threadsStale');
      loads.messages = [resyncOpenRoomAfterReconnect()];
    }
    if (isFull) loads.apps = hooksOf('appsStale');
    for (const [what, parts] of Object.entries(loads)) {
      for (const [part, read] of parts.entries()) void dispatch(loadUntilDone(`resync ${what} ${part}`, read));
    }
  };

export const resyncChatsAfterReconnect = (): AppThunk => (dispatch, getState) => {
  if (!getState().auth.sessionId) return;
  log.info('[tarnisRealtime] pusher reconnected or first subscribed — resyncing chat list');
  dispatch(reloadOutdated(true));
};

/**
 * Returns true if the room list was requested before the page began to receive events. Messages that arrived in between
 * are then missing.
 */
export const firstSubscribeNeedsCatchUp = (): AppThunk<boolean> => (_dispatch, getState) => {
  const { areChatsDirty, isChatsListInProgress } = getState().chats;
  return !areChatsDirty || isChatsListInProgress === true;
};

export const catchUpAfterFirstSubscribe = (): AppThunk => (dispatch, getState) => {
  if (!hasChat(getState())) return;
  log.info('[tarnisRealtime] inbox first subscribed after the chat list was read — catching up');
  dispatch(reloadOutdated(false));
};
