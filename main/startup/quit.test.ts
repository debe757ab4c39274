import { beforeEach, describe, expect, it, vi } from 'vitest';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { sendMessagetoNotificationApp } from '../notificationCompanion/sendMessagetoNotificationApp';
import { installEditorHandlers } from '../screencapture/editor/installEditorHandlers';
import { setSignedInUser } from '../signedInUserKey';
import { app, BrowserWindow, ipcMain, resetFakeElectron } from '../testing/fakeElectron';
import { markSessionEnding } from '../updates/installOnQuit';
import { markPlainRelaunch, restart, restartToUpdate } from '../updates/restartToUpdate';
import { updateControls } from '../updates/updateControls';
import { updaterHost } from '../updates/updaterHost';
import { setUpdateState } from '../updates/updateState';
import { isCaptureHandoffActive } from './hostFeatures';
import { hostState, setIsQuitting } from './hostState';
import { installApplicationEvents } from './installApplicationEvents';
import { relaunchApp } from './relaunchApp';

vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('../notificationCompanion/sendMessagetoNotificationApp', () => ({ sendMessagetoNotificationApp: vi.fn() }));
vi.mock('../updates/restartToUpdate', async (load) => {
  const original = await load<typeof import('../updates/restartToUpdate')>();
  return { ...original, restartToUpdate: vi.fn(() => true), markPlainRelaunch: vi.fn(original.markPlainRelaunch) };
});
vi.mock('./hostFeatures', async (original) => ({
  ...(await original<typeof import('./hostFeatures')>()),
  isCaptureHandoffActive: vi.fn(() => false),
}));

/** When true, each quit is prevented, as if the user had chosen to finish an upload. */
let keepsUploading = false;

beforeEach(() => {
  vi.clearAllMocks();
  resetFakeElectron();
  keepsUploading = false;
  Object.assign(hostState, { isQuitting: false, mainWindow: null });
  app.on('before-quit', (event) => keepsUploading && event.preventDefault());
  installApplicationEvents('win32');
});

describe('how the app quits and restarts', () => {
  it('when the app quits, the program that shows toasts on Windows quits too', () => {
    app.quit();
    expect(hostState.isQuitting).toBe(true);
    expect(vi.mocked(sendMessagetoNotificationApp).mock.calls).toEqual([['{"TYPE":"QUIT"}']]);
    expect(app.relaunch).not.toHaveBeenCalled();
  });

  it('when the user chooses to finish an upload, a requested relaunch is cancelled', () => {
    keepsUploading = true;
    relaunchApp();
    expect([hostState.isQuitting, vi.mocked(sendMessagetoNotificationApp).mock.calls]).toEqual([false, []]);
    keepsUploading = false;
    app.quit();
    expect([app.relaunch.mock.calls, vi.mocked(markPlainRelaunch).mock.calls]).toEqual([[], [[false]]]);
  });

  it('a restart for an update is cancelled when the user chooses to finish an upload', () => {
    keepsUploading = true;
    updaterHost.setIsQuitting = setIsQuitting;
    Object.assign(restart, { isUnderWay: true });
    hostState.isQuitting = true;
    app.quit();
    expect([hostState.isQuitting, restart.isUnderWay]).toEqual([false, false]);
  });

  it('when the app relaunches, it does not open the link of the previous launch again', () => {
    const { argv } = process;
    process.argv = [process.execPath, app.getAppPath(), '--lang=de', 'zazizivirudivova://open?t=1'];
    relaunchApp();
    process.argv = argv;
    expect([app.relaunch.mock.calls, vi.mocked(markPlainRelaunch).mock.calls]).toEqual([
      [[{ args: [app.getAppPath(), '--lang=de'] }]],
      [[true]],
    ]);
  });

  it('if the user opens the app several times while it is ending, it starts again only once', () => {
    const showWindow = vi.fn();
    app.on('second-instance', showWindow);
    Object.assign(hostState, { isReady: true, createMainWindow: showWindow });
    app.quit();
    for (let start = 0; start < 2; start++) app.emit('second-instance', {}, ['app', 'a.png'], '/there');
    showMainWindow('tray:click');
    expect([showWindow.mock.calls, app.relaunch.mock.calls]).toEqual([[], [[{ args: ['a.png'] }]]]);
  });

  it.each([
    ['a second after its windows have closed, so that their last requests arrive', true, () => {}],
    ['at once when nobody is signed in', false, () => setSignedInUser(null)],
    ['at once when an installer is waiting', false, () => setUpdateState({ phase: 'ready' })],
    ['at once when it will start again', false, relaunchApp],
    ['at once when the system shuts down', false, markSessionEnding],
  ])('when the user quits, the app ends %s', async (_when, waits, change) => {
    vi.useFakeTimers();
    resetFakeElectron();
    ipcMain.requests.clear();
    installEditorHandlers();
    installApplicationEvents('linux');
    const [willQuit, exit] = [vi.fn(), vi.fn()];
    app.on('will-quit', ({ defaultPrevented }) => willQuit(defaultPrevented));
    Object.assign(app, { exit });
    setUpdateState({ phase: 'idle' });
    setSignedInUser('acme.example|9');
    change();
    app.quit();
    await vi.advanceTimersByTimeAsync(999);
    app.quit();
    expect([willQuit.mock.calls, exit.mock.calls]).toEqual([[[waits]], []]);
    await vi.advanceTimersByTimeAsync(1);
    expect(exit).toHaveBeenCalledTimes(waits ? 1 : 0);
    vi.useRealTimers();
  });

  it.each([
    [true, false, 0],
    [true, true, 1],
    [false, false, 1],
  ])(
    'a relaunch installs an update only if it is ready and need not wait (ready: %s, must wait: %s, restarts without an update: %i)',
    (ready, held, times) => {
      const state = { ...updateControls.getState(), held, phase: ready ? ('ready' as const) : ('idle' as const) };
      vi.spyOn(updateControls, 'getState').mockReturnValue(state);
      relaunchApp();
      expect([app.relaunch.mock.calls.length, vi.mocked(restartToUpdate).mock.calls.length]).toEqual([
        times,
        1 - times,
      ]);
    },
  );

  it('the app quits when the last window closes, but only on Windows', () => {
    resetFakeElectron();
    installApplicationEvents('linux');
    app.emit('window-all-closed');
    expect(app.quit).not.toHaveBeenCalled();
    installApplicationEvents('win32');
    app.emit('window-all-closed');
    expect(app.quit).toHaveBeenCalledTimes(1);
  });
});

describe('how the app reacts to a click on its icon in the dock', () => {
  const mainWindow = () => hostState.mainWindow as unknown as BrowserWindow;

  it('a click on the icon in the dock shows the main window, but not during a capture', () => {
    hostState.mainWindow = new BrowserWindow() as never;
    hostState.isReady = true;
    const helper = new BrowserWindow();
    helper.visible = true;
    app.emit('activate');
    expect(mainWindow().visible).toBe(false);

    helper.visible = false;
    vi.mocked(isCaptureHandoffActive).mockReturnValueOnce(true);
    app.emit('activate');
    expect(mainWindow().visible).toBe(false);

    const note = new BrowserWindow();
    note.visible = true;
    hostState.noteWindows = { open: vi.fn(), closeAll: vi.fn(), isNoteWindow: (win) => win === (note as never) };
    app.emit('activate');
    expect(mainWindow().visible).toBe(true);
  });
});
