import { createReadStream } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { strToU8, Zip, ZipDeflate } from 'fflate';
import { redactSecrets } from '../../common/redactSecrets';
import { hostLog } from '../hostLog';
import { PIECE } from './crashDumps';

/**
 * Yields a log file in pieces, without its secrets. Each piece ends with a whole line, because a secret that is split
 * between two pieces would not be recognised.
 */
async function* redactedText(path: string): AsyncGenerator<string> {
  let rest = '';
  for await (const piece of createReadStream(path, { encoding: 'utf8', highWaterMark: PIECE })) {
    const text = rest + piece;
    const end = text.lastIndexOf('\n') + 1;
    rest = text.slice(end);
    if (end > 0) yield redactSecrets(text.slice(0, end));
  }
  yield redactSecrets(rest);
}

async function addFolder(zip: Zip, folder: string, place: string): Promise<void> {
  const files = await readdir(folder, { withFileTypes: true }).catch(() => []);
  for (const file of files.filter((entry) => entry.isFile() && /\.(log|txt)$/i.test(entry.name))) {
    const entry = new ZipDeflate(place + file.name, { level: 9 });
    zip.add(entry);
    try {
      for await (const text of redactedText(join(folder, file.name))) entry.push(strToU8(text));
    } catch (error) {
      // The logger may have renamed this log file since the folder was read. The file is then empty in the archive.
      hostLog.warn('[ipc] get-log-bundle: ', error);
    }
    entry.push(new Uint8Array(), true);
  }
}

/** Returns a zip file of all logs without their secrets. Empty when it is larger than `cap` bytes. */
export async function logBundle(cap: number, platform = process.platform): Promise<{ data?: Uint8Array }> {
  const chunks: Uint8Array[] = [];
  const zip = new Zip((error, chunk) => {
    if (error) throw error;
    chunks.push(chunk);
  });
  await addFolder(zip, dirname(hostLog.filePath()), '');
  // Logs of the notification companion, a separate program that shows toasts on Windows.
  if (platform === 'win32') {
    await addFolder(zip, join(app.getPath('temp'), 'MESSENGERLOGS'), 'windows_custom_notif_logs/');
  }
  zip.end();
  const data = Buffer.concat(chunks);
  return data.length > cap ? {} : { data: new Uint8Array(data) };
}
