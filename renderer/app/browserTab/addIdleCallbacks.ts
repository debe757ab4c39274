/** Adds `requestIdleCallback` and `cancelIdleCallback` in Safari, which doesn't have them. */
export function addIdleCallbacks(): void {
  window.requestIdleCallback ??= (work) => window.setTimeout(work, 1, { didTimeout: false, timeRemaining: () => 0 });
  window.cancelIdleCallback ??= window.clearTimeout;
}
