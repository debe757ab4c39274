import { renameSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';

const PAUSE_MS = 100;
const LONGEST_MS = 10_000;
const LONGEST_STANDSTILL_MS = 4000;

/**
 * True when another program has opened the file, so that it can't be moved yet. On Windows, virus scanners and backups
 * do this for a moment with each new file.
 */
const isHeld = (error: unknown): boolean =>
  process.platform === 'win32' && ['EACCES', 'EBUSY', 'EPERM'].includes((error as NodeJS.ErrnoException).code ?? '');

/**
 * Moves a completely written temporary file to its final path. If another program has opened the file, tries again for
 * some seconds. Aborting `signal` ends the retries.
 */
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

/** Like `moveIntoPlace`, but blocks the host, and with it all windows, until the file is moved. */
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
