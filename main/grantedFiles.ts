import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { replaceFileSync } from '../common/host/replaceFile';
import { hostLog } from './hostLog';
import { hostOnlyFolder } from './hostOnlyFolder';
import { isStaged } from './screencapture/editor/stageRecording';
import { saveRootFor } from './screencapture/saving/captureFolders';

/**
 * Maximum number of files in `remembered`. The oldest are forgotten first. Must be larger than `MAX_DROPPED_PATHS`, so
 * that the user can drop that many files at once.
 */
const MOST_REMEMBERED = 20_000;

const listPath = () => join(hostOnlyFolder(), 'served-files.json');

/**
 * Hashes of the paths that pages can access in addition to captures, oldest first. The list is saved to the disk, and
 * must not reveal which files the user has worked with.
 */
let remembered: Set<string> | null = null;

const keyOf = (path: string) => createHash('sha256').update(resolve(path)).digest('hex').slice(0, 32);

function readRemembered(): Set<string> {
  try {
    return new Set(JSON.parse(readFileSync(listPath(), 'utf8')));
  } catch {
    return new Set();
  }
}

const WRITE_PAUSE_MS = 500;
/**
 * Delays writing the list of files. When the user drops thousands of files at once, writing the list for each of them
 * would block the app.
 */
let pause: NodeJS.Timeout | undefined;
let isWritten = true;

function write(): void {
  if (isWritten || !remembered) return;
  try {
    replaceFileSync(listPath(), JSON.stringify([...remembered]));
    isWritten = true;
  } catch (error) {
    hostLog.warn('[grantedFiles] the list could not be written', (error as Error).message);
  }
}

/**
 * Called when the user has chosen, dropped, opened or created a file. Pages can then access the file, even after a
 * restart.
 */
export function grantFileAccess(path: string): void {
  if (!path) return;
  remembered ??= readRemembered();
  const key = keyOf(path);
  if (remembered.has(key)) return;
  remembered.add(key);
  const [oldest = ''] = remembered;
  if (remembered.size > MOST_REMEMBERED) remembered.delete(oldest);
  isWritten = false;
  if (pause) return;
  write();
  pause = setTimeout(() => {
    pause = undefined;
    write();
  }, WRITE_PAUSE_MS);
}

/**
 * True when a page may read, send or open this file. Pages show content from other people, so a security hole in a page
 * must not give access to all files of the user.
 */
export function isFileAccessGranted(path: string): boolean {
  remembered ??= readRemembered();
  return saveRootFor(path) !== null || isStaged(path) || remembered.has(keyOf(path));
}

/** Simulates a restart in tests. */
export function reloadGrantedFiles(): void {
  write();
  remembered = null;
}
