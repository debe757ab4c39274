/*
 * Runs both window managers against a fake Electron and plays the part of the page by emitting its
 * channels on `ipcMain`. The tests follow a window from opening to closing, with a failed load,
 * early messages and a guard that first refuses.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, ipcMain, resetFakeElectron, screen } from '../../../../main/testing/fakeElectron';
import { createZozuriMainWindowManager } from './createZozuriMainWindowManager';
import { createZozuriPanelManager } from './createZozuriPanelManager';

// Vitest moves this call above the imports, so the managers also get the fake.
vi.mock('electron', () => import('../../../../main/testing/fakeElectron'));

beforeEach(() => {
  resetFakeElectron();
  // Each manager adds listeners when it is created; those of an earlier test would otherwise still
  // react.
  ipcMain.removeAllListeners();
});

const log = () => {};
const onlyWindow = () => BrowserWindow.all[0] as BrowserWindow;

test('the main window of the meeting assistant fits on the screen, and is shown even if its page fails to load', () => {
  const display = { workArea: { x: 0, y: 0, width: 1280, height: 800 } };
  vi.spyOn(screen, 'getPrimaryDisplay').mockReturnValueOnce(display);
  const manager = createZozuriMainWindowManager({ log });
  manager.open();
  const win = onlyWindow();
  expect(win.getBounds()).toEqual({ x: 140, y: 16, width: 1000, height: 768 });
  expect(win.visible).toBe(false);
  win.webContents.emit('did-fail-load', {}, -6, 'gone');
  expect(win.visible).toBe(true);
  manager.open();
  expect([BrowserWindow.all.length, win.focused]).toEqual([1, true]);
  ipcMain.emit('zozuri:main-window-close', {});
  expect(BrowserWindow.all).toEqual([]);
});

test('messages to the panel wait until its page is ready, and the panel stays open if the user cancels closing it', async () => {
  const panel = createZozuriPanelManager({ log });
  // No window is open yet, so this hint is missing from the messages expected below.
  panel.sendHint({ kind: 'echo' });
  panel.open({ inactive: true });
  panel.setListeningState(true);
  const { sent } = onlyWindow().webContents;
  expect(sent).toEqual([]);
  ipcMain.emit('zozuri:panel-ready', {});
  panel.requestSave();
  expect(sent).toEqual([
    ['zozuri:panel-listening', { listening: true }],
    ['zozuri:request-save', {}],
  ]);
  const guard = vi
    .fn<() => Promise<'close' | 'keep-open'>>()
    .mockResolvedValueOnce('keep-open')
    .mockResolvedValue('close');
  panel.setCloseGuard(guard);
  panel.close();
  // The first answer is still pending, so this second attempt doesn't call the guard.
  panel.close();
  await vi.waitFor(() => expect(guard).toHaveResolvedTimes(1));
  expect(panel.isOpen()).toBe(true);
  // Lets the remaining promise callbacks run, so that the panel is ready to ask again at the next
  // close.
  await new Promise(setImmediate);
  panel.close();
  await vi.waitFor(() => expect(panel.isOpen()).toBe(false));
  panel.open();
  panel.allowNextClose();
  panel.close();
  // The guard is still set for the second window, but `allowNextClose` skips it, so the count
  // stays at 2.
  expect([panel.isOpen(), guard.mock.calls.length]).toEqual([false, 2]);
});
