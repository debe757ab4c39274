import { stat } from 'node:fs/promises';
import { pathToFileURL } from 'node:url';
import { session } from 'electron';

/**
 * Only our own replacement for Electron, in `desktop/`, has `fileAccess`. It restricts the files that a page can read.
 */
interface FileRules {
  fileAccess?: { allowFile(path: string): void };
}

/**
 * Returns a URL from which the page can read the video directly, so that a large file needn't pass through the host.
 */
export async function videoAddress(path: string): Promise<string> {
  const file = await stat(path);
  if (!file.isFile() || file.size === 0) throw new Error('The video is empty');
  (session.defaultSession as FileRules).fileAccess?.allowFile(path);
  return pathToFileURL(path).href;
}
