import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { hostLog } from '../hostLog';
import { mainPageUrl } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { installBridgeServices } from './installBridgeServices';
import { readHostFacts } from './readHostFacts';

type Handler = (event: object, ...values: unknown[]) => unknown;

const shell = vi.hoisted(() => ({
  handlers: new Map<string, Handler>(),
  folders: {} as Record<string, string>,
  openExternal: vi.fn(async () => {}),
  openPath: vi.fn(async () => ''),
  showItemInFolder: vi.fn(),
}));

vi.mock('electron', () => ({
  app: {
    getPath(name: string) {
      const folder = shell.folders[name];
      if (!folder) throw new Error(`no ${name} folder`);
      return folder;
    },
    getVersion: () => '1.0.154',
    getName: () => 'Desktop',
  },
  BrowserWindow: { fromWebContents: (sender: { win?: object }) => sender.win ?? null },
  ipcMain: {
    on: (channel: string, handler: Handler) => shell.handlers.set(channel, handler),
    handle: (channel: string, handler: Handler) => shell.handlers.set(channel, handler),
  },
  nativeImage: { createFromPath: (path: string) => ({ toDataURL: () => `data:${path}`, isEmpty: () => false }) },
  shell,
}));

const mainWindow = { name: 'main' };
const noteWindow = { name: 'note' };
const topFrame = { parent: null, url: mainPageUrl() };
const fromMainPage = { sender: { win: mainWindow }, senderFrame: topFrame };

/** Sends a message to the host as the main page would, and returns what the page receives. */
function ask(channel: string, ...values: unknown[]) {
  return askFrom(fromMainPage, channel, ...values);
}
async function askFrom(page: object, channel: string, ...values: unknown[]) {
  const event: { returnValue?: unknown } = { ...page };
  const response = await shell.handlers.get(channel)?.(event, ...values);
  return channel === 'bridge:request' ? response : event.returnValue;
}
const request = (name: unknown, ...values: unknown[]) => ask('bridge:request', name, ...values);

beforeAll(() => {
  installBridgeServices();
  hostState.mainWindow = mainWindow as never;
  hostState.noteWindows = { isNoteWindow: (win: unknown) => win === noteWindow } as never;
});

let log: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
  log = vi.spyOn(hostLog, 'error').mockImplementation(() => {});
  shell.openExternal.mockClear();
});

describe('messages from a page', () => {
  test.each([
    ['a side window', { sender: { win: { name: 'toast' } }, senderFrame: topFrame }],
    ['a page without a window', { sender: {}, senderFrame: topFrame }],
    ['a frame inside the main page', { sender: { win: mainWindow }, senderFrame: { parent: topFrame } }],
    [
      'a main window that shows another page',
      { sender: { win: mainWindow }, senderFrame: { ...topFrame, url: 'https://a.example/' } },
    ],
    ['a frame that no longer exists', { sender: { win: mainWindow }, senderFrame: null }],
  ])('the host rejects and logs a message that comes from %s', async (_case, page) => {
    const warn = vi.spyOn(hostLog, 'warn').mockImplementation(() => {});
    expect(await askFrom(page, 'bridge:call', 'paths.join', 'a')).toBeNull();
    await askFrom(page, 'bridge:log', 'error', 'forged');
    await expect(askFrom(page, 'bridge:request', 'shell.openExternal', 'https://a.example')).rejects.toThrow(
      'Not allowed',
    );
    expect(log).not.toHaveBeenCalled();
    expect(shell.openExternal).not.toHaveBeenCalled();
    expect(warn.mock.calls).toEqual(
      ['call', 'log', 'request'].map((name) => [`[ipc] bridge:${name} refused: not from a page that may send it`]),
    );
    warn.mockRestore();
  });

  test('the host accepts messages from the main page and from a note window', async () => {
    const fromNote = { sender: { win: noteWindow }, senderFrame: topFrame };
    for (const page of [fromMainPage, fromNote]) {
      expect(await askFrom(page, 'bridge:call', 'paths.join', 'a', '../b')).toEqual({ value: 'b' });
    }
  });
});

test('the host reads the facts about the computer even if one of the system’s folders is missing', () => {
  shell.folders = { home: '/home/ada' };
  const facts = readHostFacts();
  expect(facts.appPaths).toMatchObject({ home: '/home/ada', downloads: '' });
  expect(facts).toMatchObject({ appVersion: '1.0.154', env: { platform: process.platform } });
});

test.each([
  ['paths.join', ['a', 5], 'refused non-string segment'],
  ['paths.dirname', [null], 'refused non-string path'],
  ['plist.build', [null], 'refused non-object input'],
  ['plist.parse', [{}], 'refused non-string xml'],
])('the host rejects a call of %s with invalid values', async (name, values, detail) => {
  expect(await ask('bridge:call', name, ...values)).toBeNull();
  expect(log.mock.calls).toEqual([[`[preload ${name}] ${detail}`]]);
});

test.each(['constructor', '__proto__', 'fs.rm', undefined, {}])(
  'the host rejects the unknown operation %j',
  async (name) => {
    expect(await ask('bridge:call', name)).toBeNull();
    await expect(request(name)).rejects.toThrow('Not allowed');
  },
);

test('a page can convert an object to a property list and back', async () => {
  const settings = { name: 'Ada', open: true, sizes: [1, 2] };
  const xml = (await ask('bridge:call', 'plist.build', settings)) as { value: string };
  expect(await ask('bridge:call', 'plist.parse', xml.value)).toEqual({ value: settings });
});

test('a page can write lines to the log, but can’t change the log level', () => {
  const info = vi.spyOn(hostLog, 'info').mockImplementation(() => {});
  const setLevel = vi.spyOn(hostLog, 'setFileLevel').mockImplementation(() => {});
  ask('bridge:log', 'info', 'signed in');
  ask('bridge:log', 'setFileLevel', 'silly');
  ask('bridge:log', 'info', { forged: true });
  expect(info.mock.calls).toEqual([['signed in']]);
  expect(setLevel).not.toHaveBeenCalled();
});

test.each([
  ['HTTPS://a.example', true],
  ['ms-settings:notifications', true],
  ['mailto:ada@a.example', true],
  ['x-apple.systempreferences:com.apple.preference.security?Privacy_Camera', true],
  ['x-apple.systempreferences:com.apple.preference.security?Privacy_Camera&x', false],
  ['file:///etc/passwd', false],
  [' https://a.example', false],
  ['', false],
  [['https://a.example'], false],
])('a page may open the address %j outside the app: %s', async (address, isOpened) => {
  await expect(request('shell.openExternal', address)).resolves.toBeUndefined();
  expect(shell.openExternal.mock.calls).toEqual(isOpened ? [[address]] : []);
  expect(log.mock.calls).toEqual(isOpened ? [] : [[`[preload shell.openExternal] refused url: ${typeof address}`]]);
});

describe('file access of a page', () => {
  let home: string;
  const at = (...parts: string[]) => join(home, ...parts);

  beforeAll(() => {
    home = mkdtempSync(join(tmpdir(), 'bridge-files-'));
    for (const folder of ['data', 'data-other', 'downloads', 'private']) mkdirSync(at(folder));
    writeFileSync(at('private/key'), 'secret');
    symlinkSync(at('private'), at('data/way-out'));
    symlinkSync(at('private/key'), at('data/key-link'));
    symlinkSync(at('private/new'), at('data/dangling'));
    symlinkSync(at('downloads'), at('data/downloads'));
  });
  beforeEach(() => {
    shell.folders = { userData: at('data'), downloads: at('downloads') };
  });
  afterAll(() => rmSync(home, { recursive: true }));

  test('a page can write, list, read and delete files in the allowed folders', async () => {
    await request('fs.mkdir', at('data/a/b'), { recursive: true });
    await request('fs.writeFile', at('data/a/b/note.txt'), 'grüße');
    await expect(request('fs.readdir', at('data/a/b'))).resolves.toEqual(['note.txt']);
    await expect(request('fs.readFile', at('data/a/b/note.txt'), 'utf8')).resolves.toBe('grüße');
    await expect(request('fs.readFile', at('data/a/b/note.txt'))).resolves.toEqual(Buffer.from('grüße'));
    await request('fs.unlink', at('data/a/b/note.txt'));
    await expect(request('fs.exists', at('data/a/b/note.txt'))).resolves.toBe(false);
    await expect(request('fs.readdir', at('data/missing'))).rejects.toThrow('ENOENT');
  });

  test('a page can write through a symbolic link from one allowed folder to the other', async () => {
    await request('fs.writeFile', at('data/downloads/plan.txt'), 'x');
    expect(readFileSync(at('downloads/plan.txt'), 'utf8')).toBe('x');
  });

  test.each([
    'private/key',
    'data/../private/key',
    'data-other/a',
    'data/way-out/key',
    'data/way-out/new',
    'data/key-link',
    'data/dangling',
  ])('a page can’t access the file %s', async (name) => {
    const path = `${home}/${name}`;
    await expect(request('fs.readFile', path)).rejects.toThrow('fs.readFile: path not allowed');
    await expect(request('fs.writeFile', path, 'x')).rejects.toThrow('fs.writeFile: path not allowed');
    await expect(request('fs.exists', path)).resolves.toBe(false);
    await expect(request('fs.readdir', path)).resolves.toEqual([]);
    expect(log).toHaveBeenCalledWith(`[preload fs.readFile] refused path outside allowed roots: ${path}`);
    expect(readFileSync(at('private/key'), 'utf8')).toBe('secret');
    expect(existsSync(at('private/new'))).toBe(false);
  });

  test('a page can’t access Chromium’s databases or the host’s own files', async () => {
    for (const name of ['Chromium/Default/Cookies', 'Partitions/sso/a', 'Cookies-journal', 'Host/served-files.json']) {
      mkdirSync(dirname(at('data', name)), { recursive: true });
      writeFileSync(at('data', name), 'secret');
      await expect(request('fs.readFile', at('data', name))).rejects.toThrow('fs.readFile: path not allowed');
      await expect(request('fs.writeFile', at('data', name), 'x')).rejects.toThrow('fs.writeFile: path not allowed');
    }
  });

  test('a page can show and open a file only after the user has dropped or chosen it', async () => {
    const path = at('private/photo.png');
    const readImage = () => ask('bridge:call', 'nativeImage.toDataURL', { path, sizes: [] });
    expect(await readImage()).toBeNull();
    await expect(request('shell.openPath', path)).resolves.toBe('');
    expect(shell.openPath).not.toHaveBeenCalled();
    await ask('bridge:call', 'files.given', path);
    expect(await readImage()).toEqual({ value: `data:${path}` });
    await request('shell.openPath', path);
    expect(shell.openPath).toHaveBeenCalledExactlyOnceWith(path);
  });

  test('deleting a symbolic link keeps the file that it points to', async () => {
    symlinkSync(at('private/key'), at('data/old-link'));
    await request('fs.unlink', at('data/old-link'));
    expect(existsSync(at('data/old-link'))).toBe(false);
    expect(existsSync(at('private/key'))).toBe(true);
  });

  test.each([[''], [null], [['/']], [`${'\0'}`]])(
    'a page can’t delete anything with the invalid path %j',
    async (path) => {
      await expect(request('fs.unlink', path)).rejects.toThrow('fs.unlink: path not allowed');
    },
  );

  test('a page can’t create a folder when the allowed folders are unknown', async () => {
    shell.folders = {};
    await expect(request('fs.mkdir', '/')).rejects.toThrow('fs.mkdir: path not allowed');
  });
});

test('a page can show a file in the file manager only after the user has dropped or chosen it', async () => {
  await request('shell.showItemInFolder', '/a/photo.png');
  expect(shell.showItemInFolder).not.toHaveBeenCalled();
  await ask('bridge:call', 'files.given', '/a/photo.png');
  await request('shell.showItemInFolder', '/a/photo.png');
  expect(shell.showItemInFolder).toHaveBeenCalledExactlyOnceWith('/a/photo.png');
});
