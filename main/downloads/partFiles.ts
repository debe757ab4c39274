import { randomUUID } from 'node:crypto';
import { readFileSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { replaceFileSync } from '../../common/host/replaceFile';
import { hostLog } from '../hostLog';

/** Files that are being received. They lie hidden beside their places, where nobody would ever find what is left of them. */
const parts = new Set<string>();

const listPath = () => join(app.getPath('userData'), 'part-files.json');

/** Written before a part file is there: what a crash leaves is removed at the next start. */
function writeList(): void {
  try {
    replaceFileSync(listPath(), JSON.stringify([...parts]));
  } catch (error) {
    hostLog.warn('[downloads] the list of part files could not be written', (error as Error).message);
  }
}

const isPartFile = (path: unknown): path is string =>
  typeof path === 'string' && /[\\/]\.dadizi-[\w-]+\.part$/.test(path);

/** Where a file grows until it is whole. */
export function addPartFile(destination: string): string {
  const path = join(dirname(destination), `.dadizi-${randomUUID()}.part`);
  parts.add(path);
  writeList();
  return path;
}

export function removePartFile(path: string): void {
  rmSync(path, { force: true });
  parts.delete(path);
  writeList();
}

/** At a quit, and at a start for the run before that had none. */
export function removePartFiles(): void {
  let left: unknown[] = [...parts];
  try {
    left = left.concat(JSON.parse(readFileSync(listPath(), 'utf8')));
  } catch {
    // Without the list nothing was ever received.
  }
  for (const path of left.filter(isPartFile)) {
    try {
      removePartFile(path);
    } catch (error) {
      hostLog.warn('[downloads] a part file could not be removed', (error as Error).message);
    }
  }
}
