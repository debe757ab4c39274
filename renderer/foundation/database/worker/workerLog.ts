/**
 * Posts the worker's messages to the page, and sends log entries the same way, marked with a
 * level.
 */
export const toPage = (message: unknown): void => (globalThis as unknown as Worker).postMessage(message);

const relay = (level: 'info' | 'error', tag: string, data: unknown) =>
  toPage({ type: 'IDB_WORKER_LOG', level, tag, data });

export const workerLog = {
  info: (tag: string, ...data: unknown[]): void => relay('info', tag, data.length === 1 ? data[0] : data),
  // A failure without a message, such as a thrown string, is sent as it is.
  error: (tag: string, failure: unknown): void => relay('error', tag, (failure as Error)?.message ?? failure),
};
