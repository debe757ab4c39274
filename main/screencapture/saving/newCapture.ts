import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { defaultSaveDir } from './captureFolders';
import { captureFileName, uniqueSavePath } from './captureNames';

/**
 * Paths of captures that are being written. File names contain only the time in seconds, so two captures could
 * otherwise get the same path.
 */
const chosen = new Set<string>();

/** Calls `write` with a path that no other capture uses. */
export async function newCapture<Result>(format: string, write: (path: string) => Promise<Result>): Promise<Result> {
  const folder = defaultSaveDir();
  await mkdir(folder, { recursive: true });
  const isTaken = (path: string) => chosen.has(path) || existsSync(path);
  const path = uniqueSavePath(folder, captureFileName(format), isTaken);
  chosen.add(path);
  try {
    return await write(path);
  } finally {
    chosen.delete(path);
  }
}
