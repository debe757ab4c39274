import { stat } from 'node:fs/promises';
import { pathToFileURL } from 'node:url';
import { session } from 'electron';

/** Our own desktop layer keeps pages to the application's folders; Electron lets them read every file. */
interface FileRules {
  fileAccess?: { allowFile(path: string): void };
}

/** Where the page may read the film from: however large it is, it needs no way through the host. */
export async function videoAddress(path: string): Promise<string> {
  const file = await stat(path);
  if (!file.isFile() || file.size === 0) throw new Error('The video is empty');
  (session.defaultSession as FileRules).fileAccess?.allowFile(path);
  return pathToFileURL(path).href;
}
