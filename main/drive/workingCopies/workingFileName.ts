import { safeFileName } from '../../safeFileName';

/**
 * Characters, or bytes on Linux. Shorter than file systems allow, because programs create temporary files with slightly
 * longer names beside an open file.
 */
const LONGEST_NAME = 230;
/**
 * Characters. On Windows, spreadsheet programs can't open files with longer paths. `COPY_FOLDER` is the length of the
 * working copy's own folder in the path.
 */
const LONGEST_WINDOWS_PATH = 218;
const COPY_FOLDER = 38;

/**
 * Returns the file name for a working copy. It is shortened if the name or, on Windows, the whole path would be too
 * long.
 */
export function workingFileName(folder: string, name: string, platform = process.platform): string {
  const room = platform === 'win32' ? LONGEST_WINDOWS_PATH - folder.length - COPY_FOLDER : LONGEST_NAME;
  return safeFileName(name, Math.max(room, 32));
}
