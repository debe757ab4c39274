import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { replaceFileSync } from '../common/host/replaceFile';
import { hostLog } from './hostLog';
import { hostOnlyFolder } from './hostOnlyFolder';
import { isStaged } from './screencapture/editor/stageRecording';
import { saveRootFor } from './screencapture/saving/captureFolders';

/** As many as can be dropped on the drive at once, and then some. */
const MOST_REMEMBERED = 20_000;

const listPath = () => join(hostOnlyFolder(), 'served-files.json');

/** By their hashes, the oldest first: the list tells nobody what a person has worked with. */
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
/** Thousands of files may be dropped at once, while the page waits: the list is written at the first and after the last. */
let pause: NodeJS.Timeout | undefined;
let isWritten = true;

function write(): void {
  if (isWritten || !remembered) return;
  isWritten = true;
  try {
    replaceFileSync(listPath(), JSON.stringify([...remembered]));
  } catch (error) {
    hostLog.warn('[servedFiles] the list could not be written', (error as Error).message);
  }
}

/** A file that the person has chosen, dropped, opened the client with or had made. It is theirs also after a restart. */
export function rememberServedFile(path: string): void {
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
 * Whether a page may name this file to have it read, sent or opened. Pages show what others have written: a fault in one
 * must not open the whole disk to them.
 */
export function isServedFile(path: string): boolean {
  remembered ??= readRemembered();
  return saveRootFor(path) !== null || isStaged(path) || remembered.has(keyOf(path));
}

/** For the tests of a restart. */
export function forgetServedFilesInMemory(): void {
  write();
  remembered = null;
}
