import { lateBound } from '../../foundation/lateBound';
import { selectIsReachable } from '../../foundation/session/useIsReachable';
import { tarnisPusher } from '../pusher/tarnisPusher';

let stopWatching: (() => void) | null = null;

export function stopOutageWatch(): void {
  stopWatching?.();
  stopWatching = null;
}

/**
 * The push connection may outlive an outage of the tenant's server, but what the page asked for meanwhile got no answer.
 * `onRecovery` runs each time that the server is back.
 */
export function watchOutages(onRecovery: () => void): void {
  stopOutageWatch();
  const store = lateBound.getStore();
  const isDown = () => store.getState().common.serverDown;
  const isReachable = () => selectIsReachable(store.getState());
  let wasDown = isDown();
  let wasReachable = isReachable();
  stopWatching = store.subscribe(() => {
    const hasRecovered = wasDown && !isDown();
    const isBack = !wasReachable && isReachable();
    wasDown = isDown();
    wasReachable = isReachable();
    if (isBack) tarnisPusher.wake();
    if (hasRecovered) onRecovery();
  });
}
