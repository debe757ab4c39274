import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { app, BrowserWindow, resetFakeElectron, session } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { hostState, releasePageEvents } from './hostState';
import { prepareHost } from './prepareHost';
import { startHost } from './startHost';

vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('./installErrorLogging', () => ({ installErrorLogging: vi.fn() }));
vi.mock('./readHostConfig', async (original) => ({
  ...(await original<typeof import('./readHostConfig')>()),
  readEnvironmentFile: vi.fn(),
}));

beforeEach(() => {
  vi.useFakeTimers();
  resetFakeElectron();
  app.userData = temporaryFolder();
});
afterEach(() => {
  vi.clearAllTimers();
  vi.useRealTimers();
});

it('a second launch quits at once when the app is already running', () => {
  app.hasLock = false;
  expect(prepareHost()).toBe(false);
  expect(app.quit).toHaveBeenCalledTimes(1);
});

it('when the app is ready, the main window appears and opens the link that started the app', () => {
  app.hasLock = true;
  const { argv } = process;
  process.argv = [...argv, 'zerazavedidovizoroderuri://open?t=token&u=ann%40acme.example&i=5'];
  onTestFinished(() => void Object.assign(process, { argv }));
  expect(prepareHost()).toBe(true);
  startHost();
  expect(BrowserWindow.all).toEqual([]);
  app.emit('ready');
  expect(hostState.mainWindow).not.toBeNull();
  expect(session.defaultSession.webRequest.onHeadersReceived).toHaveBeenCalledTimes(1);
  releasePageEvents();
  const handedOver = expect.objectContaining({ sessionID: 'token', userName: 'ann@acme.example' });
  expect(BrowserWindow.all[0]?.webContents.sent).toContainEqual(['trySSOLogin', handedOver]);
});

it('the app opens the note whose link has started it, even if the link is in capital letters', () => {
  const { argv } = process;
  process.argv = [...argv, 'ZAZIZIVIRUDIVOVA://notepad/notes/7'];
  onTestFinished(() => void Object.assign(process, { argv }));
  startHost();
  expect(hostState.noteLinks?.pending()).toBe('7');
});
