/** Reports an error of a listener as an uncaught error, so that the code that called the listener can continue. */
export function throwLater(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}
