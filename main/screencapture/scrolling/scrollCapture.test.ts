/*
 * Tests a scrolling capture from outside: requests are sent as if from a page, and the results are
 * read from the windows of the fake Electron and the messages recorded on them. The handlers are
 * installed once, so a running capture would outlive its test. For that reason `scroll-end` is
 * sent after each test, and every test starts with a new `asker` window, which plays the
 * requesting page.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, globalShortcut, ipcMain, resetFakeElectron } from '../../testing/fakeElectron';
import { fromPage } from '../../testing/fromPage';
import { installScrollHandlers } from './scrollHandlers';

vi.mock('electron', () => import('../../testing/fakeElectron'));

const labels = { title: 'Scrolling capture', start: 'Start', stop: 'Done', cancel: 'Cancel' };
const status = { phase: 'ready', text: 'Scroll slowly' };
let asker: BrowserWindow;

beforeAll(installScrollHandlers);
beforeEach(() => {
  resetFakeElectron();
  // The Escape test takes the first recorded call, which must belong to its own capture.
  globalShortcut.register.mockClear();
  asker = new BrowserWindow();
  asker.visible = true;
});
afterEach(() => fromPage(asker, 'capture:scroll-end'));

/**
 * By default the captured window is a different one from `asker`, so `asker` may be hidden on
 * request.
 */
const begin = (change: object = {}) =>
  fromPage(asker, 'capture:scroll-begin', { target: 'window', sourceId: 'window:999:0', labels, status, ...change });
/**
 * The bar is found by its title. Despite the cast, the result is undefined once the bar is gone,
 * and tests rely on that.
 */
const bar = () => BrowserWindow.all.find((win) => win.title === labels.title) as BrowserWindow;
/**
 * The sender must be the bar's own page, because the session ignores messages from others.
 */
const press = (action: string) => ipcMain.emit('capture:scroll-control-action', { sender: bar().webContents }, action);
const commands = () => asker.webContents.sent.filter(([channel]) => channel === 'capture:scroll-command');

test('the control bar of a scrolling capture sends commands to the page and shows the page’s progress', async () => {
  expect(await begin()).toEqual({ area: null });
  await expect(begin()).rejects.toThrow('A scrolling capture is already running');
  press('start');
  const capturing = { phase: 'capturing', text: 'Go on', detail: '2,400 px' };
  await fromPage(asker, 'capture:scroll-status', capturing);
  // This status must not reach the bar: the last message there is still `capturing`.
  await fromPage(asker, 'capture:scroll-status', { phase: 'lost', text: '' });
  expect(commands()).toEqual([['capture:scroll-command', 'start']]);
  expect(bar().webContents.sent.at(-1)).toEqual(['capture:scroll-control-status', capturing]);
});

test('the request to end a scrolling capture returns only when the hidden app window is visible again', async () => {
  await begin({ hideAppWindow: true });
  expect(asker.visible).toBe(false);
  await fromPage(asker, 'capture:scroll-end', { finished: true });
  // Checked right after the reply, without waiting any longer, so the window must be back before
  // the request returns.
  expect(asker.visible).toBe(true);
  expect(bar()).toBeUndefined();
});

test('a scrolling capture does not hide the window that it captures', async () => {
  // The source is now `asker` itself. Hiding it would leave nothing to capture, so `hideAppWindow`
  // has no effect.
  await begin({ hideAppWindow: true, sourceId: asker.getMediaSourceId() });
  expect(asker.visible).toBe(true);
});

test.each<[string, () => unknown]>([
  ['a click on Cancel', () => press('cancel')],
  ['Escape', () => (globalShortcut.register.mock.calls as never as [[string, () => void]])[0][1]()],
  ['closing the bar', () => bar().close()],
])('a scrolling capture is cancelled by %s', async (_case, act) => {
  await begin();
  await act();
  expect(commands()).toEqual([['capture:scroll-command', 'cancel']]);
  expect(bar()).toBeUndefined();
  // As soon as the request `scroll-end` has returned, a new capture can begin.
  await fromPage(asker, 'capture:scroll-end');
  // This would be rejected as already running if the cancelled capture had not been cleared.
  expect(await begin()).toEqual({ area: null });
});

test('a scrolling capture ends when the page that has started it navigates away', async () => {
  await begin();
  // The event runs its listeners at once, so the bar is already gone in the next statement.
  asker.webContents.emit('did-navigate');
  expect(bar()).toBeUndefined();
});
