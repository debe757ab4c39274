import { randomBytes } from 'node:crypto';
import { appendFileSync, mkdirSync, statfsSync, statSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { guarded } from '../guarded';
import { hostOnlyFolder } from '../hostOnlyFolder';

const STEP = 2 ** 20;
const WHOLE = 16 * STEP;
/** Less than this is left to others. */
const PLENTY = 8 * WHOLE;

function tend(): void {
  const folder = hostOnlyFolder();
  mkdirSync(folder, { recursive: true });
  const file = join(folder, 'room');
  const size = statSync(file, { throwIfNoEntry: false })?.size ?? 0;
  const { bavail, bsize } = statfsSync(folder);
  const free = bavail * bsize;
  if (free < STEP && size > 0) truncateSync(file, size - STEP);
  // Some disks store zeros in no room at all.
  else if (free > PLENTY && size < WHOLE) appendFileSync(file, randomBytes(STEP));
}

/**
 * A browser that can't open its storage, or write it for some minutes, throws it away: the person would be signed out, and
 * their settings gone. So the host takes some room while there is plenty, and gives up a part whenever the disk is full.
 */
export function keepRoom(): void {
  const run = guarded('[keepRoom]', tend);
  run();
  setInterval(run, 60_000).unref();
}
