import { readFileSync } from 'node:fs';
import { appendFile, mkdir, readdir, readFile, rename } from 'node:fs/promises';
import { join } from 'node:path';
import { net } from '../windows/net';

export interface Upload {
  date: Date;
  id: string;
}

/** Path of the list of uploads. Each line contains the time, a comma and the ID that the server returned. */
const record = (folder: string) => join(folder, 'uploads.log');

/** Returns the uploaded crash reports, the newest first. */
export function readUploads(folder: string): Upload[] {
  try {
    const lines = readFileSync(record(folder), 'utf8').trim().split('\n');
    return lines
      .map((line) => ({ date: new Date(line.split(',')[0] ?? ''), id: line.slice(line.indexOf(',') + 1) }))
      .reverse();
  } catch {
    return [];
  }
}

let running: Promise<void> = Promise.resolve();

/** Uploads the crash dumps one by one. After an error, the rest is kept for the next call. */
export function uploadCrashDumps(folder: string, address: string, fields: Record<string, string>): Promise<void> {
  running = running.then(() => sendAll(folder, address, fields)).catch(() => {});
  return running;
}

async function sendAll(folder: string, address: string, fields: Record<string, string>): Promise<void> {
  const [waiting, done] = [join(folder, 'pending'), join(folder, 'completed')];
  const dumps = (await readdir(waiting)).filter((name) => name.endsWith('.dmp'));
  for (const name of dumps) {
    const form = new FormData();
    for (const [key, value] of Object.entries({ ...fields, guid: name.replace('.dmp', '') })) form.set(key, value);
    form.set('upload_file_minidump', new Blob([await readFile(join(waiting, name))]), name);
    const response = await net.fetch(address, { method: 'POST', body: form });
    const id = (await response.text()).trim().replace(/\s+/g, ' ').slice(0, 100);
    if (!response.ok) return;
    await appendFile(record(folder), `${new Date().toISOString()},${id}\n`);
    await mkdir(done, { recursive: true });
    await rename(join(waiting, name), join(done, name));
    await rename(join(waiting, name.replace('.dmp', '.meta')), join(done, name.replace('.dmp', '.meta'))).catch(
      () => {},
    );
  }
}
