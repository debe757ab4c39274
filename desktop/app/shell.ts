import { spawn } from 'node:child_process';
import { dirname, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { callService, getSessionBus } from './dbus';
import { moveToTrash } from './moveToTrash';

/**
 * Milliseconds after which `xdg-open` counts as successful. On some desktops, it runs until the user closes the opened
 * program.
 */
const LONGEST_OPENING_MS = 3000;
/** Milliseconds to wait for the file manager, which may have to start first. */
const LONGEST_SHOWING_MS = 15_000;

/** Runs `xdg-open` without a command shell. Returns an error message, or an empty string on success. */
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
    // An address without a scheme, such as "--help", could be taken for an option of `xdg-open`.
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
