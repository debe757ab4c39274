import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { PRESENCE_IDLE_ID, PRESENCE_ONLINE_ID } from '../../foundation/presence';
import type { AppThunk } from '../../foundation/store/store';
import { isSelfDnd } from '../../notifications/notificationState';
import { tarnisPusher } from '../pusher/tarnisPusher';
import {
  isLockedOrAsleep,
  markActivity,
  resetActivity,
  setScreenLocked,
  setSystemAsleep,
  setWindowHidden,
} from './activityTracker';
import { nudgeHeartbeat, setSelfPresenceState } from './presenceHeartbeat';
import { presenceActivityResumed } from './presenceSubscriptions';
import { updatePeopleData } from './updatePeopleData';
import { handleUserActivity, handleUserAway, startWatchingUser, stopWatchingUser } from './userActivity';

/** Milliseconds without input after which other users see this user as idle. */
const IDLE_AFTER_MS = 360_000;
const RETRY_AFTER_MS = 60_000;
const INPUT_EVENTS = ['mousemove', 'mousedown', 'wheel', 'keydown', 'touchmove'];

type Timer = ReturnType<typeof setTimeout>;

interface IdleWatcherOptions {
  idleMs: number;
  retryMs: number;
  /**
   * Called when the user becomes idle, and `onActive` when they are active again. If one of these functions returns
   * false, for example during do-not-disturb, it is called again after `retryMs`.
   */
  onIdle: () => boolean;
  onActive: () => boolean;
}

function createIdleWatcher({ idleMs, retryMs, onIdle, onActive }: IdleWatcherOptions) {
  let isIdle = false;
  let idleTimer: Timer | undefined;
  let retryTimer: Timer | undefined;

  function change(toIdle: boolean): void {
    isIdle = toIdle;
    tell();
  }

  function tell(): void {
    clearTimeout(retryTimer);
    const isTold = isIdle ? onIdle() : onActive();
    if (!isTold) retryTimer = setTimeout(tell, retryMs);
  }

  function goIdle(): void {
    clearTimeout(idleTimer);
    if (!isIdle) change(true);
  }

  function activity(): void {
    clearTimeout(idleTimer);
    idleTimer = setTimeout(goIdle, idleMs);
    if (isIdle) change(false);
  }

  function stop(): void {
    clearTimeout(idleTimer);
    clearTimeout(retryTimer);
    isIdle = false;
  }

  activity();
  return { activity, goIdle, stop, isIdle: () => isIdle };
}

let watcher: ReturnType<typeof createIdleWatcher> | null = null;
let stopListening: Array<() => void> = [];

/**
 * Reports to other users whether this user is active or idle. During do-not-disturb, reports nothing and returns false.
 */
export const selfPresenceStateChanged =
  (isIdle: boolean): AppThunk<boolean> =>
  (dispatch, getState) => {
    const state = getState();
    const { sessionId, currentUserId } = state.auth;
    if (!sessionId) return true;
    if (isSelfDnd(state)) return false;
    tarnisPusher.broadcastPresenceState(isIdle ? 'idle' : 'active');
    dispatch(setSelfPresenceState(isIdle ? 'idle' : 'online'));
    const presenceId = isIdle ? PRESENCE_IDLE_ID : PRESENCE_ONLINE_ID;
    if (currentUserId) dispatch(updatePeopleData({ id: currentUserId, presence_id: presenceId }));
    return true;
  };

const onAwayChanged =
  (isAway: boolean): AppThunk =>
  (dispatch) => {
    if (isAway) {
      watcher?.goIdle();
      dispatch(handleUserAway());
    }
    dispatch(nudgeHeartbeat());
    if (!isAway) dispatch(presenceActivityResumed());
  };

export const startIdleWatcher = (): AppThunk => (dispatch) => {
  if (watcher) {
    // The realtime layer has restarted and has set the user to online. If they are idle, this must be reported again.
    if (watcher.isIdle()) dispatch(selfPresenceStateChanged(true));
    return;
  }
  log.info(`[tarnisRealtime idle] watcher armed (${IDLE_AFTER_MS}ms)`);
  watcher = createIdleWatcher({
    idleMs: IDLE_AFTER_MS,
    retryMs: RETRY_AFTER_MS,
    onIdle: () => dispatch(selfPresenceStateChanged(true)),
    onActive: () => dispatch(selfPresenceStateChanged(false)),
  });
  markActivity();
  dispatch(startWatchingUser());

  // Runs at every mouse movement, so it must be fast.
  const onInput = () => {
    // `markActivity` must come first, because `activity()` can send a heartbeat, which reports how recent the last
    // input is.
    const isBack = markActivity();
    watcher?.activity();
    dispatch(handleUserActivity());
    if (!isBack) return;
    dispatch(nudgeHeartbeat());
    dispatch(presenceActivityResumed());
  };
  const hears = (channel: string, mark: (flag: boolean) => void) =>
    platform.ipc.on(channel, (flag: unknown) => {
      mark(flag === true);
      dispatch(onAwayChanged(flag === true));
    });
  for (const name of INPUT_EVENTS) document.addEventListener(name, onInput, { capture: true, passive: true });
  stopListening = [
    hears('screenlock', setScreenLocked),
    hears('suspendsystem', setSystemAsleep),
    platform.ipc.on('hide', () => setWindowHidden(true)),
    platform.ipc.on('show', () => setWindowHidden(false)),
    platform.ipc.on('focus', () => setWindowHidden(false)),
    // Users often still move the mouse right after locking the screen. This must not make them active again.
    platform.ipc.on('mousemoving', () => !isLockedOrAsleep() && onInput()),
    () => {
      for (const name of INPUT_EVENTS) document.removeEventListener(name, onInput, { capture: true });
    },
  ];
};

export const stopIdleWatcher = (): AppThunk => () => {
  watcher?.stop();
  watcher = null;
  for (const stop of stopListening) stop();
  stopListening = [];
  resetActivity();
  stopWatchingUser();
};
