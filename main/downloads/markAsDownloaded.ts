import { writeFile } from 'node:fs/promises';

/**
 * Marks a file as downloaded, like a browser does. Windows and its programs then check it before they run or open it.
 * Some file systems can't store the mark, and the file is kept without it.
 */
export async function markAsDownloaded(path: string): Promise<void> {
  if (process.platform !== 'win32') return;
  await writeFile(`${path}:Zone.Identifier`, '[ZoneTransfer]\r\nZoneId=3\r\n').catch(() => {});
}
