import { randomBytes } from 'node:crypto';
import { appendFileSync, mkdirSync, statfsSync, statSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { guarded } from '../guarded';
import { hostOnlyFolder } from '../hostOnlyFolder';

const STEP = 2 ** 20;
const WHOLE = 16 * STEP;
/** Free space in bytes. While there is less than this, no more space is reserved. */
const PLENTY = 8 * WHOLE;

function tend(): void {
  const folder = hostOnlyFolder();
  mkdirSync(folder, { recursive: true });
  const file = join(folder, 'room');
  const size = statSync(file, { throwIfNoEntry: false })?.size ?? 0;
  const { bavail, bsize } = statfsSync(folder);
  const free = bavail * bsize;
  if (free < STEP && size > 0) truncateSync(file, size - STEP);
  // Random bytes, because some file systems store zeros without using any space.
  else if (free > PLENTY && size < WHOLE) appendFileSync(file, randomBytes(STEP));
}

/**
 * Reserves some disk space while there is plenty, and frees a part of it whenever the disk is full. Chromium deletes
 * its storage if it can't open it or write to it for some minutes. The user would then be signed out and lose their
 * settings.
 */
export function keepRoom(): void {
  const run = guarded('[keepRoom]', tend);
  run();
  setInterval(run, 60_000).unref();
}
