import { lateBound } from '../../foundation/lateBound';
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
  const isUnreachable = () => isDown() || store.getState().navigation.isOnline === false;
  let wasDown = isDown();
  let wasUnreachable = isUnreachable();
  stopWatching = store.subscribe(() => {
    const hasRecovered = wasDown && !isDown();
    const isBack = wasUnreachable && !isUnreachable();
    wasDown = isDown();
    wasUnreachable = isUnreachable();
    if (isBack) tarnisPusher.wake();
    if (hasRecovered) onRecovery();
  });
}
