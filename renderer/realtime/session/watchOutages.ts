import { monotonicTime } from '../../../common/monotonicTime';
import { currentDomain } from '../../foundation/addresses';
import { lateBound } from '../../foundation/lateBound';
import { startSessionTimer } from '../../foundation/session/sessionLife';
import { selectIsReachable } from '../../foundation/session/useIsReachable';
import { noteResponse } from '../../server/connectivity/noteResponse';
import { checkDomainHealth } from '../../server/transport/checkDomainHealth';
import { LONGEST_RETRY_MS, reconnectWaitMs, retryAllSubscriptions } from '../pusher/pusherRetries';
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
      retryChannels();
    }
    if (hasRecovered) onRecovery();
    if (isCutOff) void askWhetherDown();
  });
  stopWatching = stop;

  let retries = 0;
  let retriedAt = Number.NEGATIVE_INFINITY;
  /**
   * Subscribes the channels of rooms that the user has opened during the outage, because the server could not authorize
   * them. If this fails although the server works, the failure looks like another outage, so the pauses between the
   * attempts become longer.
   */
  function retryChannels(): void {
    const sinceRetryMs = monotonicTime() - retriedAt;
    if (sinceRetryMs > LONGEST_RETRY_MS) retries = 0;
    startSessionTimer('channels after an outage', Math.max(reconnectWaitMs(retries) - sinceRetryMs, 0), () => {
      retries += 1;
      retriedAt = monotonicTime();
      retryAllSubscriptions({ alsoWaiting: false });
    });
  }

  /**
   * Asks the server whether it works. Without this, a page that sends no other request would notice neither an outage
   * nor its end.
   */
  async function askWhetherDown(): Promise<void> {
    const isThere = await checkDomainHealth(currentDomain()).then(Boolean, () => false);
    if (!isThere && stopWatching === stop) noteResponse(false);
  }
}
