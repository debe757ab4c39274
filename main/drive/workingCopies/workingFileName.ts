import { safeFileName } from '../../safeFileName';

/** Programs lay files of their own beside an open one, with a longer name. */
const LONGEST_NAME = 230;
/** The longest path that programs on Windows open, and what the copy's folder takes of it. */
const LONGEST_WINDOWS_PATH = 250;
const COPY_FOLDER = 38;

/** The name of a drive file on this computer, in the folder of its own that it has below this one. */
export function workingFileName(folder: string, name: string, platform = process.platform): string {
  const room = platform === 'win32' ? LONGEST_WINDOWS_PATH - folder.length - COPY_FOLDER : LONGEST_NAME;
  return safeFileName(name, Math.max(room, 32));
}
