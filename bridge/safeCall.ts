import { ipcRenderer } from 'electron';
import { bridgeServiceChannels } from '../common/bridgeServices';

function detailOf(error: unknown): string {
  if (error instanceof Error) return error.stack || error.message;
  return String(error);
}

/** Writes an error to the host's log. `name` is the bridge function that has failed. */
export function safeLogError(name: string, error: unknown): void {
  try {
    ipcRenderer.send(bridgeServiceChannels.log, 'error', `[preload ${name}] ${detailOf(error)}`);
  } catch {
    // If the host can't be reached, the error can't be logged.
  }
}

/**
 * Calls `work`. If it throws, logs the error and returns the fallback. If `work` returns a promise, the caller must
 * handle its rejection.
 */
export function safeCall<Result>(name: string, work: () => Result, fallback: () => Result): Result {
  try {
    return work();
  } catch (error) {
    safeLogError(name, error);
    return fallback();
  }
}
