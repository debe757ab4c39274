import { randomUUID } from 'node:crypto';
import { readFileSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { replaceFileSync } from '../../common/host/replaceFile';
import { hostLog } from '../hostLog';

/** Paths of incomplete files, which must be deleted when the app ends. */
const parts = new Set<string>();

const listPath = () => join(app.getPath('userData'), 'part-files.json');

/**
 * Saves the list of incomplete files. Called before such a file is created, so that the next start can delete it after
 * a crash.
 */
function writeList(): void {
  try {
    replaceFileSync(listPath(), JSON.stringify([...parts]));
  } catch (error) {
    hostLog.warn('[downloads] the list of part files could not be written', (error as Error).message);
  }
}

const isPartFile = (path: unknown): path is string =>
  typeof path === 'string' && /[\\/]\.dadizi-[\w-]+\.part$/.test(path);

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

/** Deletes incomplete files. Called on quit, and at startup in case the app has crashed. */
export function removePartFiles(): void {
  let left: unknown[] = [...parts];
  try {
    left = left.concat(JSON.parse(readFileSync(listPath(), 'utf8')));
  } catch {
    // If the list doesn't exist, no incomplete files are left from an earlier run.
  }
  for (const path of left.filter(isPartFile)) {
    try {
      removePartFile(path);
    } catch (error) {
      hostLog.warn('[downloads] a part file could not be removed', (error as Error).message);
    }
  }
}
