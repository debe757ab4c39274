import { createHash } from 'node:crypto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { app } from 'electron';
import { isStagedVideoName, stagedVideoName } from '../../../common/stagedVideo';
import { hostLog } from '../../hostLog';
import { lastUserKey } from '../../signedInUserKey';

/**
 * Returns the folder for a user's unsaved captures. If `person` is null, returns the parent of all users' folders. The
 * system's temporary folder is unsuitable, because it may be emptied when the computer restarts.
 */
export function unsavedFolder(person = lastUserKey()): string {
  const all = join(app.getPath('userData'), 'zedav-clips-editor');
  return person ? join(all, createHash('sha256').update(person).digest('hex').slice(0, 32)) : all;
}

/** True for the file of an unsaved recording of any user. */
export function isStaged(path: string): boolean {
  const folder = dirname(path);
  return isStagedVideoName(basename(path)) && [folder, dirname(folder)].includes(unsavedFolder(null));
}

/** Writes an unsaved recording to a file and returns its path. */
export async function stageRecording(bytes: Uint8Array, contentType: string): Promise<string> {
  const filePath = join(unsavedFolder(), stagedVideoName(contentType));
  await mkdir(unsavedFolder(), { recursive: true });
  try {
    await writeFile(filePath, bytes);
  } catch (error) {
    // The page still has the whole recording. If the incomplete file stayed, it would open in an editor at the next
    // sign-in.
    await rm(filePath, { force: true }).catch(() => {});
    throw error;
  }
  hostLog.info('[screencapture:editor] staged recording', { filePath, bytes: bytes.byteLength });
  return filePath;
}
