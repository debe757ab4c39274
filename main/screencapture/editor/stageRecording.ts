import { createHash } from 'node:crypto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { app } from 'electron';
import { isStagedVideoName, stagedVideoName } from '../../../common/stagedVideo';
import { hostLog } from '../../hostLog';
import { lastPerson } from '../../signedInPerson';

/**
 * Holds what exists only in open editors, in a folder for each person: others sign in at the same computer account. Not in
 * the system's temporary folder: that may lie in memory and is emptied when the computer starts, and what is left here after
 * a quit, a crash or a sign-out opens again. Without a person it is the folder around those.
 */
export function unsavedFolder(person = lastPerson()): string {
  const all = join(app.getPath('userData'), 'zedav-clips-editor');
  return person ? join(all, createHash('sha256').update(person).digest('hex').slice(0, 32)) : all;
}

/** Whether the file holds a recording that nobody has saved yet. */
export function isStaged(path: string): boolean {
  const folder = dirname(path);
  return isStagedVideoName(basename(path)) && [folder, dirname(folder)].includes(unsavedFolder(null));
}

/** Puts a recording that came as bytes into a file, until it is saved or thrown away. */
export async function stageRecording(bytes: Uint8Array, contentType: string): Promise<string> {
  const filePath = join(unsavedFolder(), stagedVideoName(contentType));
  await mkdir(unsavedFolder(), { recursive: true });
  try {
    await writeFile(filePath, bytes);
  } catch (error) {
    // The sender still has the recording and learns of the failure; half a file would only fill the disk further.
    await rm(filePath, { force: true }).catch(() => {});
    throw error;
  }
  hostLog.info('[screencapture:editor] staged recording', { filePath, bytes: bytes.byteLength });
  return filePath;
}
