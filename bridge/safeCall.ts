import { ipcRenderer } from 'electron';
import { bridgeServiceChannels } from '../common/bridgeServices';

function detailOf(error: unknown): string {
  if (error instanceof Error) return error.stack || error.message;
  return String(error);
}

/** Writes one line about a member of the bridge into the log file; a text is written as it stands. */
export function safeLogError(name: string, error: unknown): void {
  try {
    ipcRenderer.send(bridgeServiceChannels.log, 'error', `[preload ${name}] ${detailOf(error)}`);
  } catch {
    // Nowhere is left to tell of it.
  }
}

/** Keeps a failure of the bridge out of the page. A failure that a pending result brings later is the caller's. */
export function safeCall<Result>(name: string, work: () => Result, fallback: () => Result): Result {
  try {
    return work();
  } catch (error) {
    safeLogError(name, error);
    return fallback();
  }
}
