import { randomBytes } from 'node:crypto';
import { appendFileSync, mkdirSync, statfsSync, statSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { guarded } from '../guarded';
import { hostOnlyFolder } from '../hostOnlyFolder';

const STEP = 2 ** 20;
const WHOLE = 16 * STEP;
/** In bytes. `reserveDiskSpace` reserves disk space only while more than this is free. */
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
 * Reserves some disk space, and frees it when the disk is full. Otherwise, Chromium would delete its storage on a full
 * disk, and the user would lose their sign-in and settings.
 */
export function reserveDiskSpace(): void {
  const run = guarded('[reserveDiskSpace]', tend);
  run();
  setInterval(run, 60_000).unref();
}
