import { selectAccountKey } from '../../auth/authSelectors';
import { selectBootstrapAppConfig } from '../../bootstrap/bootstrapSelectors';
import { isWindowFocused } from '../../foundation/isWindowFocused';
import { log } from '../../foundation/log/log';
import { readLatest, startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { announce } from '../featureHooks';
import { selectOpenRoomId } from '../presence/presenceSubscriptions';
import { reconnectWaitMs } from '../pusher/pusherRetries';
import { refreshChatConfig } from './chatConfig';
import { forgetReadReceiptSeed, seedReadReceipts } from './openRoom';

const RETRY = 'resync';

/** Reads the newest messages of the open room again, one run at a time; tells whether that went well. */
export const resyncOpenRoomAfterReconnect = (): AppThunk<Promise<boolean>> => (dispatch, getState) => {
  if (!selectAccountKey(getState()) || !getState().navigation.selectedChatId) return Promise.resolve(true);
  return readLatest('open room', getState, () => dispatch(announce('openRoomStale', { markRead: isWindowFocused() })));
};

/** The push connection also serves people without chat. */
const hasChat = (state: RootState) => Boolean(state.auth.sessionId) && selectBootstrapAppConfig('chat')(state) !== null;

const readChatsAgain =
  (isFull: boolean): AppThunk<Promise<boolean>[]> =>
  (dispatch, getState) => {
    const reads = [dispatch(announce('roomListStale'))];
    if (isFull) {
      forgetReadReceiptSeed();
      const openRoomId = selectOpenRoomId(getState());
      if (openRoomId) reads.push(dispatch(seedReadReceipts(openRoomId)));
      reads.push(dispatch(refreshChatConfig()));
      reads.push(dispatch(announce('othersStale')));
    }
    reads.push(dispatch(announce('threadsStale')), dispatch(resyncOpenRoomAfterReconnect()));
    return reads;
  };

/**
 * Reads again what events keep up to date; `isFull` is for a lost connection, after which less is certain. All of it is
 * read once more when a part of it failed.
 */
const readAgain =
  (isFull: boolean, failures = 0): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    stopSessionTimer(RETRY);
    const stillSignedIn = whileSignedIn(getState);
    const reads = hasChat(getState()) ? dispatch(readChatsAgain(isFull)) : [];
    if (isFull) reads.push(dispatch(announce('appsStale')));
    const outcomes = await Promise.all(reads);
    if (outcomes.every(Boolean) || !stillSignedIn()) return;
    startSessionTimer(RETRY, reconnectWaitMs(failures + 1), () => dispatch(readAgain(isFull, failures + 1)));
  };

export const resyncChatsAfterReconnect = (): AppThunk => (dispatch, getState) => {
  if (!getState().auth.sessionId) return;
  log.info('[tarnisRealtime] pusher reconnected or first subscribed — resyncing chat list');
  dispatch(readAgain(true));
};

/**
 * Whether messages may have come between the reading of the room list and the first subscription. A list that is still
 * being read may be older than the subscription, too.
 */
export const firstSubscribeNeedsCatchUp = (): AppThunk<boolean> => (_dispatch, getState) => {
  const { areChatsDirty, isChatsListInProgress } = getState().chats;
  return !areChatsDirty || isChatsListInProgress === true;
};

export const catchUpAfterFirstSubscribe = (): AppThunk => (dispatch, getState) => {
  if (!hasChat(getState())) return;
  log.info('[tarnisRealtime] inbox first subscribed after the chat list was read — catching up');
  dispatch(readAgain(false));
};
