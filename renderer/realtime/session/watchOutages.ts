import { lateBound } from '../../foundation/lateBound';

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
  let wasDown = isDown();
  stopWatching = store.subscribe(() => {
    const hasRecovered = wasDown && !isDown();
    wasDown = isDown();
    if (hasRecovered) onRecovery();
  });
}
