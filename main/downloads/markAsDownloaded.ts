import { writeFile } from 'node:fs/promises';

/**
 * On Windows, marks a file as downloaded, so that the system checks it before it is opened. Some file systems can't
 * store this mark.
 */
export async function markAsDownloaded(path: string): Promise<void> {
  if (process.platform !== 'win32') return;
  await writeFile(`${path}:Zone.Identifier`, '[ZoneTransfer]\r\nZoneId=3\r\n').catch(() => {});
}
