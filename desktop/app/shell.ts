import { spawn } from 'node:child_process';
import { dirname, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { callService, getSessionBus } from './dbus';
import { moveToTrash } from './moveToTrash';

/** Some desktops run the opened program within the opener, which then ends with it. */
const LONGEST_OPENING_MS = 3000;
/** The file manager may have to start first. */
const LONGEST_SHOWING_MS = 15_000;

/** Runs the desktop's opener with one argument, never through a command shell. Answers its failure. */
function openWithDesktop(target: string): Promise<string> {
  return new Promise((done) => {
    const opener = spawn('xdg-open', [target], { stdio: 'ignore', detached: true });
    const timer = setTimeout(() => done(''), LONGEST_OPENING_MS);
    const settle = (problem: string) => {
      clearTimeout(timer);
      done(problem);
    };
    opener.once('error', () => settle('The desktop has no program that opens files and links.'));
    opener.once('exit', (code) => settle(code === 0 ? '' : `The desktop could not open it (${code}).`));
    opener.unref();
  });
}

async function showInFileManager(path: string): Promise<void> {
  const manager = { service: 'org.freedesktop.FileManager1', path: '/org/freedesktop/FileManager1' };
  const show = { ...manager, method: 'ShowItems', signature: 'ass', values: [[pathToFileURL(path).href], ''] };
  if (!(await callService(getSessionBus(), show, LONGEST_SHOWING_MS))) await openWithDesktop(dirname(path));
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
};
