/*
 * Tests how `selectAreaOnScreens` ends: with an area, a cancellation or an error. Electron is
 * replaced by a fake with two displays. `open` starts a selection and returns its overlays, its
 * outcome and `from`, with which a test plays the part of an overlay page that sends a message.
 * Several tests also check that no windows or listeners are left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as shell from '../../testing/fakeElectron';
import { BrowserWindow, globalShortcut, ipcMain, screen } from '../../testing/fakeElectron';
import type { FrameMap } from '../stills/displayFrames';
import { selectAreaOnScreens } from './selectAreaOnScreens';

// Vitest moves this call above the imports, so the modules under test get the fake as well.
vi.mock('electron', () => import('../../testing/fakeElectron'));

const [first] = screen.displays as never as [Electron.Display];
/**
 * The second display doesn't begin at 0, so a result that was left in page coordinates would be
 * noticed.
 */
const bounds = { x: 1600, y: 0, width: 1000, height: 800 };
const displays = [first, { ...first, id: 2, bounds }] as Electron.Display[];
/** Empty, because these tests don't need screenshots in the background of the overlays. */
const frames: FrameMap = new Map();
const area = { x: 10, y: 20, width: 300, height: 200 };

const { platform } = process;
/**
 * `process.platform` is read-only, so a plain assignment wouldn't change it.
 */
const runOn = (name: NodeJS.Platform) => Object.defineProperty(process, 'platform', { value: name });

beforeEach(() => {
  vi.useFakeTimers();
  runOn('win32');
});
afterEach(() => {
  vi.useRealTimers();
  runOn(platform);
  shell.resetFakeElectron();
  // The reset also removes the return value, so `true` must be set again. Otherwise, the `false`
  // from the last test or an undefined result would stay in place.
  globalShortcut.register.mockReset().mockReturnValue(true);
});

async function open() {
  const choice = selectAreaOnScreens(displays, undefined, frames);
  // Turns a rejection into its message right away. This avoids an unhandled rejection while the
  // test is still acting, and lets tests compare the message as a value.
  const outcome = choice.catch((error: Error) => error.message);
  // Advancing by zero milliseconds runs the pending promise callbacks, after which the overlays
  // exist.
  await vi.advanceTimersByTimeAsync(0);
  // Copied, because windows leave `all` when they close, and one test closes them in a loop.
  const overlays = [...BrowserWindow.all];
  const from = (win: BrowserWindow, channel: string, payload?: unknown) =>
    ipcMain.emit(`capture:overlay-${channel}`, { sender: win.webContents }, payload);
  return { outcome, overlays, second: overlays[1] as BrowserWindow, from };
}

const isCleared = () => BrowserWindow.all.length === 0 && ipcMain.listenerCount('capture:overlay-complete') === 0;

test('returns screen coordinates for an area drawn on the second display', async () => {
  const { outcome, second, from } = await open();
  // This window isn't an overlay, so its message must be ignored although the payload is valid.
  const stranger = new BrowserWindow();
  from(stranger, 'complete', area);
  // `isCleared` counts all windows, so this one must be gone before the check.
  stranger.destroy();
  from(second, 'complete', area);
  // The x coordinate is 1600 + 10 = 1610, while y stays 20 because the display begins at y 0.
  expect(await outcome).toMatchObject({ display: { id: 2 }, selection: { ...area, x: 1610 }, thawed: false });
  expect(isCleared()).toBe(true);
  expect(globalShortcut.unregister).toHaveBeenCalledWith('Escape');
});

// Each case gives a way to cancel. The Escape case calls the callback that the selection
// registered as a global shortcut, as no overlay gets the key when another program has the focus.
test.each<[string, (selection: Awaited<ReturnType<typeof open>>) => unknown]>([
  ['a click without a drag', ({ second, from }) => from(second, 'cancel')],
  ['Escape in another program', () => (globalShortcut.register.mock.calls as never as [[string, () => void]])[0][1]()],
  ['closing every overlay', ({ overlays }) => overlays.forEach((win) => void win.close())],
  ['two minutes without a selection', () => vi.advanceTimersByTimeAsync(120_000)],
])('the selection is cancelled by %s', async (_case, act) => {
  const selection = await open();
  await act(selection);
  expect(await selection.outcome).toBe('Area capture cancelled');
  expect(isCleared()).toBe(true);
});

test('the selection fails when an overlay sends an invalid rectangle', async () => {
  const { outcome, second, from } = await open();
  // The width is a string, as a page could send it, and must lead to an error and not to a
  // cancellation.
  from(second, 'complete', { ...area, width: '300' });
  expect(await outcome).toBe('Invalid area selection payload');
});

test('if the user switches to another program during a selection, the overlays show the live screen, not screenshots', async () => {
  const { outcome, second, overlays, from } = await open();
  second.emit('blur');
  for (const win of overlays) win.focused = false;
  // With fake timers, `vi.waitFor` advances the time between its attempts, so delayed work after
  // the blur can run.
  await vi.waitFor(() => expect(second.webContents.executeJavaScript).toHaveBeenCalledWith('thawFrozenFrame()'));
  from(second, 'complete', area);
  expect(await outcome).toMatchObject({ thawed: true });
});

test('if another program has registered Escape, the selection is cancelled when the user switches to another window', async () => {
  // `register` returns false when the shortcut is taken. Escape then can't reach the selection
  // from another program, so losing the focus has to end it.
  globalShortcut.register.mockReturnValue(false);
  const { outcome, second, overlays } = await open();
  for (const win of overlays) win.focused = false;
  second.emit('blur');
  expect(await outcome).toBe('Area capture cancelled');
});
