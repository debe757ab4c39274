/** A listener's fault is the host's own: it is reported as uncaught, and the work around it goes on. */
export function throwLater(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}
