import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { defaultSaveDir } from './captureFolders';
import { captureFileName, uniqueSavePath } from './captureNames';

/** Names tell the time to the second, so a name is taken from the moment when it is chosen, and not when its file is there. */
const chosen = new Set<string>();

/** Lets `write` make a new capture, under a name that nobody else gets. */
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
