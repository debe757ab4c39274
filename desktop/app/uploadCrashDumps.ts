import { mkdir, readdir, readFile, rename } from 'node:fs/promises';
import { join } from 'node:path';

let running: Promise<void> = Promise.resolve();

/** Sends what the crash handler has left, one by one. What can't be sent stays for the next time. */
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
    const answer = await fetch(address, { method: 'POST', body: form });
    if (!answer.ok) return;
    await mkdir(done, { recursive: true });
    await rename(join(waiting, name), join(done, name));
    await rename(join(waiting, name.replace('.dmp', '.meta')), join(done, name.replace('.dmp', '.meta'))).catch(
      () => {},
    );
  }
}
