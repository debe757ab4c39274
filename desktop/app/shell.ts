import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { dbusInterface, getSessionBus } from './dbus';

/** Runs the desktop's opener with one argument, never through a command shell. Answers its failure. */
function openWithDesktop(target: string): Promise<string> {
  return new Promise((done) => {
    const opener = spawn('xdg-open', [target], { stdio: 'ignore', detached: true });
    opener.once('error', () => done('No program to open it was found.'));
    opener.once('exit', (code) => done(code === 0 ? '' : `The desktop could not open it (${code}).`));
    opener.unref();
  });
}

async function showInFileManager(path: string): Promise<void> {
  const manager = await dbusInterface(
    getSessionBus(),
    'org.freedesktop.FileManager1',
    '/org/freedesktop/FileManager1',
    'org.freedesktop.FileManager1',
  );
  try {
    if (!manager?.ShowItems) throw new Error('no file manager on the bus');
    await manager.ShowItems([pathToFileURL(path).href], '');
  } catch {
    await openWithDesktop(dirname(path));
  }
}

/** The desktop's own bin, so that the person finds the file there and can bring it back. */
async function moveToTrash(path: string): Promise<void> {
  const trash = join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'Trash');
  await mkdir(join(trash, 'files'), { recursive: true, mode: 0o700 });
  await mkdir(join(trash, 'info'), { recursive: true, mode: 0o700 });
  const full = resolve(path);
  let name = basename(full);
  for (let number = 2; existsSync(join(trash, 'files', name)); number++) name = `${basename(full)}.${number}`;
  const deleted = new Date().toISOString().slice(0, 19);
  const info = `[Trash Info]\nPath=${encodeURI(full)}\nDeletionDate=${deleted}\n`;
  await writeFile(join(trash, 'info', `${name}.trashinfo`), info, { flag: 'wx' });
  await rename(full, join(trash, 'files', name));
}

export const shell = {
  async openExternal(address: string): Promise<void> {
    // An address can't pass as an option of the opener.
    if (!/^[a-z][a-z0-9+.-]*:/i.test(address)) throw new Error('Invalid URL');
    const problem = await openWithDesktop(address);
    if (problem) throw new Error(problem);
  },
  openPath: (path: string): Promise<string> => openWithDesktop(resolve(path)),
  showItemInFolder(path: string): void {
    void showInFileManager(resolve(path));
  },
  trashItem: moveToTrash,
  beep(): void {
    process.stdout.write('\x07');
  },
};
