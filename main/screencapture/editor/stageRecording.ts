import { mkdir, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { app } from 'electron';
import { isStagedVideoName, stagedVideoName } from '../../../common/stagedVideo';
import { hostLog } from '../../hostLog';

/**
 * Holds what exists only in open editors. Not in the system's temporary folder: that may lie in memory and is emptied when
 * the computer starts, and what is left here after a quit or a crash opens again.
 */
export function unsavedFolder(): string {
  return join(app.getPath('userData'), 'zedav-clips-editor');
}

/** Whether the file holds a recording that nobody has saved yet. */
export const isStaged = (path: string): boolean =>
  dirname(path) === unsavedFolder() && isStagedVideoName(basename(path));

/** Puts a recording that came as bytes into a file, until it is saved or thrown away. */
export async function stageRecording(bytes: Uint8Array, contentType: string): Promise<string> {
  const filePath = join(unsavedFolder(), stagedVideoName(contentType));
  await mkdir(unsavedFolder(), { recursive: true });
  try {
    await writeFile(filePath, bytes);
  } catch (error) {
    // Whoever holds the bytes learns of it; half a recording would only fill the disk further.
    await rm(filePath, { force: true }).catch(() => {});
    throw error;
  }
  hostLog.info('[screencapture:editor] staged recording', { filePath, bytes: bytes.byteLength });
  return filePath;
}
