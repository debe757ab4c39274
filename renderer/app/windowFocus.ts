import { HOUR_MS } from '../../common/durations';
import { windowEntered, windowLeft } from '../chats/lifecycle/switchToNewMessage';
import { sendFullAckOfSelectedChat } from '../conversation/reading/fullAck';
import { isDesktopBuild } from '../foundation/identity/buildKind';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { type RootState, store } from '../foundation/store/store';
import { refreshCurrentData } from '../navigation/refreshCurrentData';
import { selectIconCount } from '../notifications/unreadBadge';
import { updateBadge } from '../notifications/updateBadge';
import { isScreenLocked, setScreenLocked } from '../realtime/presence/activityTracker';
import { handleUserActivity } from '../realtime/presence/userActivity';
import { selectRealtimeUnavailable } from '../realtime/state/tarnisRealtimeSelectors';
import { commonActions } from '../server/connectivity/commonActions';
import { reloadTab } from './browserTab/reloadTab';
import { retryConnectivityNow } from './retryConnectivityNow';

const LONG_AWAY_MS = 8 * HOUR_MS;

/**
 * True when the server has been unreachable since the app's start. `selectRealtimeUnavailable` doesn't notice this,
 * because no push connection was lost.
 */
const hasHeardNothing = ({ desktopBootstrap: { status, attemptsFailed } }: RootState) =>
  status === 'failed' || (status === 'loading' && attemptsFailed > 0);

export const isMessagingDown = (state: RootState): boolean =>
  selectRealtimeUnavailable(state) || (state.tarnisRealtime.connectionState !== 'connected' && hasHeardNothing(state));

/**
 * Called when the user returns to the window or uses a notification. Stops the app's icon from asking for attention.
 */
export function stopAttentionRequest(): void {
  const state = store.getState();
  updateBadge(selectIconCount(state), false, true, false, false, state.chats.importantChatCount > 0);
}

export function onWindowFocus(): void {
  // Ignores the focus event while the screen is locked. `onScreenLock` calls this function again when the screen is
  // unlocked.
  if (isScreenLocked()) return;
  KV.isOnFocus = true;
  store.dispatch(handleUserActivity());
  store.dispatch(windowEntered());
  store.dispatch(sendFullAckOfSelectedChat());
  if (store.getState().common.isAppDirty) {
    store.dispatch(commonActions.setIsAppDirty(false));
    void store.dispatch(refreshCurrentData());
  }
  stopAttentionRequest();
  if (!store.getState().auth.isLoggedIn || !isMessagingDown(store.getState())) return;
  log.info('Retry connectivity from focus event');
  retryConnectivityNow();
}

/**
 * Called when the user leaves the window. Data older than eight hours is refreshed at this moment, so that the user
 * isn't disturbed.
 */
export function onWindowBlur(): void {
  KV.isOnFocus = false;
  store.dispatch(windowLeft());
  const now = Date.now();
  const { auth, navigation } = store.getState();
  KV.lastReloadTime ??= now;
  const lastReload = Number(KV.lastReloadTime);
  if (now - lastReload <= LONG_AWAY_MS || !navigation.isOnline || !auth.isLoggedIn) return;
  log.info('[onFocusLost] refrshing after 8 hours...');
  KV.lastReloadTime = now;
  if (isDesktopBuild || !reloadTab()) void store.dispatch(refreshCurrentData());
}

/**
 * Treats a locked screen as if the user had left the window, because the window often keeps the focus while the screen
 * is locked.
 */
export function onScreenLock(isLocked: boolean): void {
  // The screen must count as unlocked before `onWindowFocus` is called. Otherwise, `onWindowFocus` would do nothing.
  setScreenLocked(isLocked);
  if (isLocked) onWindowBlur();
  else if (document.hasFocus()) onWindowFocus();
}
