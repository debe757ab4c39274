import { renameSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';

const PAUSE_MS = 100;
const LONGEST_MS = 10_000;
const LONGEST_STANDSTILL_MS = 4000;

/** Windows moves no file that a scanner or a backup has just opened, as they do with each new one. That passes. */
const isHeld = (error: unknown): boolean =>
  process.platform === 'win32' && ['EACCES', 'EBUSY', 'EPERM'].includes((error as NodeJS.ErrnoException).code ?? '');

/** The last step of a file that was written beside its place. The signal ends the tries, not the move. */
export async function moveIntoPlace(from: string, to: string, signal?: AbortSignal): Promise<void> {
  for (const end = Date.now() + LONGEST_MS; ; ) {
    try {
      return await rename(from, to);
    } catch (error) {
      if (!isHeld(error) || Date.now() >= end) throw error;
      await pause(PAUSE_MS, undefined, { signal });
    }
  }
}

/** The same where nothing may happen in between: all windows stand still meanwhile. */
export function moveIntoPlaceSync(from: string, to: string, longestMs = LONGEST_STANDSTILL_MS): void {
  for (const end = Date.now() + longestMs; ; ) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (!isHeld(error) || Date.now() >= end) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS);
    }
  }
}
