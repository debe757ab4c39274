import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { app, BrowserWindow, resetShell, session } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { beginHost } from './beginHost';
import { hostState } from './hostState';
import { startHost } from './startHost';

vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('./installErrorLogging', () => ({ installErrorLogging: vi.fn() }));
vi.mock('./readHostConfig', async (original) => ({
  ...(await original<typeof import('./readHostConfig')>()),
  readEnvironmentFile: vi.fn(),
}));

beforeEach(() => {
  vi.useFakeTimers();
  resetShell();
  app.userData = temporaryFolder();
});
afterEach(() => {
  vi.clearAllTimers();
  vi.useRealTimers();
});

it('a launch that finds another instance ends without touching anything', () => {
  app.hasLock = false;
  expect(beginHost()).toBe(false);
  expect(app.quit).toHaveBeenCalledTimes(1);
});

it('opens the main window when ready, its policy set before the page can load', () => {
  app.hasLock = true;
  expect(beginHost()).toBe(true);
  startHost();
  expect(BrowserWindow.all).toEqual([]);
  app.emit('ready');
  expect(hostState.mainWindow).not.toBeNull();
  expect(session.defaultSession.webRequest.onHeadersReceived).toHaveBeenCalledTimes(1);
});
