import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { hostLog } from '../hostLog';
import { mainPageUrl } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { installBridgeServices } from './installBridgeServices';
import { readHostFacts } from './readHostFacts';

type Handler = (event: object, ...values: unknown[]) => unknown;

const shell = vi.hoisted(() => ({
  handlers: new Map<string, Handler>(),
  openExternal: vi.fn(async () => {}),
  showItemInFolder: vi.fn(),
}));

vi.mock('electron', () => ({
  app: {
    getPath(name: string) {
      throw new Error(`no ${name} folder`);
    },
    getVersion: () => '1.0.154',
    getName: () => 'Desktop',
  },
  BrowserWindow: { fromWebContents: (sender: { win?: object }) => sender.win ?? null },
  ipcMain: {
    on: (channel: string, handler: Handler) => shell.handlers.set(channel, handler),
    handle: (channel: string, handler: Handler) => shell.handlers.set(channel, handler),
  },
  shell,
}));

const mainWindow = { name: 'main' };
const noteWindow = { name: 'note' };
const topFrame = { parent: null, url: mainPageUrl() };
const fromMainPage = { sender: { win: mainWindow }, senderFrame: topFrame };

/** What the page gets: the answer of a request, or the return value of a synchronous message. */
function ask(channel: string, ...values: unknown[]) {
  return askFrom(fromMainPage, channel, ...values);
}
async function askFrom(page: object, channel: string, ...values: unknown[]) {
  const event: { returnValue?: unknown } = { ...page };
  const answer = await shell.handlers.get(channel)?.(event, ...values);
  return channel === 'bridge:request' ? answer : event.returnValue;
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

describe('who is answered', () => {
  test.each([
    ['a side window', { sender: { win: { name: 'toast' } }, senderFrame: topFrame }],
    ['a page without a window', { sender: {}, senderFrame: topFrame }],
    ['a frame inside the main page', { sender: { win: mainWindow }, senderFrame: { parent: topFrame } }],
    [
      'a main window that shows another page',
      { sender: { win: mainWindow }, senderFrame: { ...topFrame, url: 'https://a.example/' } },
    ],
    ['a frame that is gone', { sender: { win: mainWindow }, senderFrame: null }],
  ])('not %s, and the log tells of it', async (_case, page) => {
    const warn = vi.spyOn(hostLog, 'warn').mockImplementation(() => {});
    expect(await askFrom(page, 'bridge:call', 'files.given')).toBeNull();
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

  test('the main page and note windows', async () => {
    const fromNote = { sender: { win: noteWindow }, senderFrame: topFrame };
    for (const page of [fromMainPage, fromNote]) {
      expect(await askFrom(page, 'bridge:call', 'files.given')).toEqual({ value: undefined });
    }
  });
});

test('tells what it knows of the machine, also when a folder is missing', () => {
  const facts = readHostFacts();
  expect(facts.homeFolder).toBe('');
  expect(facts).toMatchObject({ appVersion: '1.0.154', env: { platform: process.platform } });
});

test('refuses the values of a malformed call', async () => {
  expect(await ask('bridge:call', 'files.given', '/a', 5)).toBeNull();
  expect(log.mock.calls).toEqual([['[preload files.given] refused non-string path']]);
});

test.each(['constructor', '__proto__', 'fs.rm', undefined, {}])('knows no operation %j', async (name) => {
  expect(await ask('bridge:call', name)).toBeNull();
  await expect(request(name)).rejects.toThrow('Not allowed');
});

test('writes the page’s lines at their level, and nothing else', () => {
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
])('opens %j outside: %s', async (address, isOpened) => {
  await expect(request('shell.openExternal', address)).resolves.toBeUndefined();
  expect(shell.openExternal.mock.calls).toEqual(isOpened ? [[address]] : []);
  expect(log.mock.calls).toEqual(isOpened ? [] : [[`[preload shell.openExternal] refused url: ${typeof address}`]]);
});

test('shows files that the person has given to the page, and no others', async () => {
  await request('shell.showItemInFolder', '/a/photo.png');
  expect(shell.showItemInFolder).not.toHaveBeenCalled();
  await ask('bridge:call', 'files.given', '/a/photo.png');
  await request('shell.showItemInFolder', '/a/photo.png');
  expect(shell.showItemInFolder).toHaveBeenCalledExactlyOnceWith('/a/photo.png');
});
