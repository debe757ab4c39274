import { safeFileName } from '../../safeFileName';

/**
 * Characters. This is less than file systems allow, because programs create files with slightly longer names beside an
 * open one.
 */
const LONGEST_NAME = 230;
/**
 * Characters in a full path. Programs on Windows can't open files with longer paths. `COPY_FOLDER` is the length of the
 * copy's own folder name with its separators.
 */
const LONGEST_WINDOWS_PATH = 250;
const COPY_FOLDER = 38;

/**
 * Returns the file name for a working copy, shortened if its path would be too long. Each copy has its own folder in
 * `folder`.
 */
export function workingFileName(folder: string, name: string, platform = process.platform): string {
  const room = platform === 'win32' ? LONGEST_WINDOWS_PATH - folder.length - COPY_FOLDER : LONGEST_NAME;
  return safeFileName(name, Math.max(room, 32));
}
