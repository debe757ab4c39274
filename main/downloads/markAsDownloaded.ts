import { writeFile } from 'node:fs/promises';

/**
 * Says of a file that it came from elsewhere, as browsers do: Windows and its programs look at such a one before they run or
 * open it. Not every disk can keep the mark, and a file without it is still the person's.
 */
export async function markAsDownloaded(path: string): Promise<void> {
  if (process.platform !== 'win32') return;
  await writeFile(`${path}:Zone.Identifier`, '[ZoneTransfer]\r\nZoneId=3\r\n').catch(() => {});
}
