/*
 * Triggers a connection check and wakes the realtime connection, using the store directly so that
 * code outside components can call it.
 */
import { isDesktopBuild } from '../foundation/identity/buildKind';
import { log } from '../foundation/log/log';
import { store } from '../foundation/store/store';
import { throttle } from '../foundation/utils/timing';
import { tarnisPusher } from '../realtime/pusher/tarnisPusher';
import { commonActions } from '../server/connectivity/commonActions';

/** Checks the connection immediately, but at most once every two seconds. */
export const retryConnectivityNow = throttle(() => {
  log.info('[App] retryConnectivityNow');
  // The desktop build checks each time, other builds only while the store says offline. The
  // wake-up follows in both cases.
  if (isDesktopBuild || !store.getState().navigation.isOnline) store.dispatch(commonActions.checkConnectivityWeb(true));
  tarnisPusher.wake();
}, 2000);
