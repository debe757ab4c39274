import { beforeEach, expect, test, vi } from 'vitest';
import { mainPageUrl } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { BrowserWindow, ipcMain, resetFakeElectron } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { createNoteDeepLinkDelivery } from './createNoteDeepLinkDelivery';
import { installNoteWindows } from './installNoteWindows';
import { parseNoteDeepLink } from './parseNoteDeepLink';

vi.mock('electron', () => import('../testing/fakeElectron'));

test.each([
  ['zazizivirudivova://notepad/notes/0042', '42'],
  [' ZAZIZIVIRUDIVOVA://NotePad/notes/7/?from=mail', '7'],
  ['zazizivirudivova://notepad/notes/0', null],
  ['zazizivirudivova://notepad/notes/9007199254740993', null],
  ['zazizivirudivova://notepad/notes/7/edit', null],
  ['zazizivirudivova://sso-callback/notes/7', null],
  ['https://notepad/notes/7', null],
  [7, null],
])('the link %s belongs to the note %s (null means that it is not a link to a note)', (text, id) =>
  expect(parseNoteDeepLink(text)).toBe(id),
);

test('if the user clicks links to notes before the main page is ready, only the latest note opens', () => {
  const win = new BrowserWindow();
  const log = { info: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const links = createNoteDeepLinkDelivery({
    getWindow: () => win as never,
    showMainWindow: vi.fn(),
    log: log as never,
  });
  links.deliver('1');
  links.deliver('2');
  expect([win.webContents.sent, links.pending()]).toEqual([[], '2']);
  links.setReady(true);
  expect([win.webContents.sent, links.pending()]).toEqual([[['notepad:open-note', { noteId: '2' }]], null]);
});

let main: BrowserWindow;
let windows: ReturnType<typeof installNoteWindows>;
beforeEach(() => {
  ipcMain.requests.clear();
  resetFakeElectron();
  main = new BrowserWindow();
  windows = installNoteWindows(mainPageUrl, () => ({ preload: 'bridge.js' }));
  Object.assign(hostState, { mainWindow: main, noteWindows: windows });
});
const noteWindows = () => BrowserWindow.all.filter((win) => windows.isNoteWindow(win as never));

test('a note opens in only one window, which the user can keep on top. Links in it open in the main window', async () => {
  const open = (noteId: unknown, title?: string) =>
    fromPage(main, 'note-window:open', { noteId, ...(title && { title }) });
  expect([await open(5, ' Plan '), await open('5'), await open('../x')]).toEqual([true, true, false]);
  const [win, ...others] = noteWindows();
  expect([others, win?.title, win?.loadURL.mock.calls[0]?.[0]]).toEqual([[], 'Plan', `${mainPageUrl()}?noteWindow=5`]);
  expect(await fromPage(main, 'note-window:keep-on-top', true)).toBe(false);
  expect(await fromPage(win as BrowserWindow, 'note-window:keep-on-top', true)).toBe(true);
  expect(await fromPage(win as BrowserWindow, 'note-window:open-link', 'https://acme.example/apps/chat')).toBe(true);
  expect(main.webContents.sent).toEqual([['app:open-link', 'https://acme.example/apps/chat']]);
  expect(await fromPage(main, 'note-window:close-all')).toBe(true);
  expect(noteWindows()).toEqual([]);
});
