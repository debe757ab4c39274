import { currentDomain } from '../../foundation/addresses';
import { lateBound } from '../../foundation/lateBound';
import { selectIsReachable } from '../../foundation/session/useIsReachable';
import { noteResponse } from '../../server/connectivity/noteResponse';
import { checkDomainHealth } from '../../server/transport/checkDomainHealth';
import { retryAllSubscriptions } from '../pusher/pusherRetries';
import { tarnisPusher } from '../pusher/tarnisPusher';

let stopWatching: (() => void) | null = null;

export function stopOutageWatch(): void {
  stopWatching?.();
  stopWatching = null;
}

/**
 * Calls `onRecovery` each time the server is no longer marked down, because failed requests must be repeated even if
 * the push connection was never lost.
 */
export function watchOutages(onRecovery: () => void): void {
  stopOutageWatch();
  const store = lateBound.getStore();
  const isDown = () => store.getState().common.serverDown;
  const isReachable = () => selectIsReachable(store.getState());
  const isConnected = () => store.getState().tarnisRealtime.connectionState === 'connected';
  let wasDown = isDown();
  let wasReachable = isReachable();
  let wasConnected = isConnected();
  const stop = store.subscribe(() => {
    const hasRecovered = wasDown && !isDown();
    const isBack = !wasReachable && isReachable();
    const isCutOff = wasConnected && !isConnected() && isReachable();
    wasDown = isDown();
    wasReachable = isReachable();
    wasConnected = isConnected();
    if (isBack) {
      tarnisPusher.wake();
      // During the outage, the server could not authorize the channels of rooms that the user opened.
      retryAllSubscriptions({ alsoWaiting: false });
    }
    if (hasRecovered) onRecovery();
    if (isCutOff) void askWhetherDown();
  });
  stopWatching = stop;

  /**
   * Asks the server whether it works. Without this, a page that sends no other request would notice neither an outage
   * nor its end.
   */
  async function askWhetherDown(): Promise<void> {
    const isThere = await checkDomainHealth(currentDomain()).then(Boolean, () => false);
    if (!isThere && stopWatching === stop) noteResponse(false);
  }
}
