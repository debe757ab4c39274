/** Reports an error in a listener as uncaught, and lets the code around it continue. */
export function throwLater(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}
