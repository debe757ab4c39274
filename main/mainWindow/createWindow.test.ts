/*
 * Runs `createWindow` against a fake Electron and checks how the main window opens, closes and
 * talks to its page. `startProcess` loads fresh modules, opens the window and returns functions
 * that look up the current window and the splash screen. The tests then emit window, page and
 * screen events by hand and move fake timers forward. What the host sends to a page is collected
 * in `webContents.sent` of that window, where `sentOn` picks out one channel.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { editions } from '../../common/editions';
import { type BrowserWindow, cancellable } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';

vi.mock('electron', () => import('../testing/fakeElectron'));

/**
 * Vitest moves `vi.mock` calls above the imports, so the mocks that the factories use must be
 * created with `vi.hoisted`. An ordinary constant would not be initialised yet.
 */
const prompts = vi.hoisted(() => ({ first: vi.fn(), notification: vi.fn(), quiet: vi.fn() }));
vi.mock('../permissions/firstLaunchPermissions', () => ({
  runFirstLaunchPermissions: prompts.first,
  requestNotificationPermissionOnce: prompts.notification,
}));
vi.mock('../updates/quietRelaunch', () => ({ takeQuietRelaunch: prompts.quiet }));

/**
 * Simulates a start of the app. The modules are imported again, because they treat the first window after a start
 * differently.
 */
async function startProcess() {
  // Must come before the imports below. The new modules then share one `hostState`, and
  // `isFirstWindow` in `createWindow.ts` is true again.
  vi.resetModules();
  const shell = (await import('electron')) as unknown as typeof import('../testing/fakeElectron');
  shell.resetFakeElectron();
  // `createWindow` looks for `window-state.json` in this folder. A place saved by another test
  // would change the size and position of the window.
  shell.app.userData = temporaryFolder();
  const { createWindow } = await import('./createWindow');
  const { showMainWindow, ensureMainWindow } = await import('./showMainWindow');
  const hostStateModule = await import('../startup/hostState');
  const { hostState } = hostStateModule;
  Object.assign(hostState, { brand: editions.vuzirodez, isReady: true });
  createWindow();
  // The host holds back events for the page until this call. Without it, `sentOn` would find none
  // of the forwarded window events.
  hostStateModule.releasePageEvents();
  // Looks the window up on each call, because `hostState.mainWindow` becomes null or another
  // window during some tests.
  const mainWindow = () => hostState.mainWindow as unknown as BrowserWindow;
  const splash = () => shell.BrowserWindow.all.find((win) => win !== mainWindow());
  return { ...hostStateModule, shell, showMainWindow, ensureMainWindow, hostState, mainWindow, splash };
}

const sentOn = (win: BrowserWindow, channel: string) => win.webContents.sent.filter(([name]) => name === channel);

beforeEach(() => {
  vi.useFakeTimers();
  // The first prompt fails by default, so the tests also show that a failed dialog doesn't stop
  // the start.
  prompts.first.mockReset().mockRejectedValue(new Error('no dialog'));
  prompts.notification.mockReset().mockResolvedValue(undefined);
  prompts.quiet.mockReset().mockReturnValue(null);
});

afterEach(() => {
  // Drops timers that are still pending, such as the one that starts the companion after two
  // seconds, so that they can't run into the next test.
  vi.clearAllTimers();
  vi.useRealTimers();
});

describe('opening the main window', () => {
  it('the window opens sandboxed and centred, and covers 90% of the display', async () => {
    const { mainWindow } = await startProcess();
    // The numbers belong to a work area of 1600 × 900: 90% is 1440 × 810, and half of the
    // remaining 160 × 90 gives x = 80 and y = 45.
    expect(mainWindow().options).toMatchObject({
      x: 80,
      y: 45,
      width: 1440,
      height: 810,
      minWidth: 800,
      minHeight: 550,
      show: false,
      webPreferences: { contextIsolation: true, sandbox: true, nodeIntegration: false, backgroundThrottling: false },
    });
  });

  it('the minimum size of the main window shrinks when the display scaling is increased', async () => {
    const { mainWindow, shell } = await startProcess();
    const { setMinimumSize } = mainWindow();
    // The displays change before the event is emitted, because the listener reads all of them
    // again. The usual minimum of 800 × 550 is then cut to 683 × 344.
    shell.screen.displays = [{ workArea: { x: 0, y: 0, width: 683, height: 344 } }];
    shell.screen.emit('display-metrics-changed');
    expect(setMinimumSize.mock.calls).toEqual([[683, 344]]);
  });

  it('the window appears when its page has painted, and a splash screen appears first if that takes more than 1.5 seconds', async () => {
    const { mainWindow, splash } = await startProcess();
    expect([splash(), mainWindow().visible]).toEqual([undefined, false]);
    vi.advanceTimersByTime(1500);
    // Keeps the splash screen in a variable, so that its state can still be checked after it was
    // destroyed.
    const shown = splash();
    shown?.emit('ready-to-show');
    expect([shown?.visible, mainWindow().visible]).toEqual([true, false]);
    mainWindow().emit('ready-to-show');
    expect([shown?.destroyed, mainWindow().visible]).toEqual([true, true]);
  });

  it('the window appears after 15 seconds even if its page never paints', async () => {
    const { mainWindow, splash } = await startProcess();
    vi.advanceTimersByTime(1500);
    const shown = splash();
    // 1,500 + 13,500 ms makes the full 15 seconds since the start.
    vi.advanceTimersByTime(13_500);
    expect([shown?.destroyed, mainWindow().visible]).toEqual([true, true]);
  });

  it.each([
    [{ hidden: true, minimized: false }, false],
    [{ hidden: false, minimized: true }, true],
  ])(
    'the window stays hidden or minimised when an update has restarted the app while the user was away: %o',
    async (record, minimized) => {
      // Must be set before the start, because `createWindow` asks for the record while it opens
      // the first window.
      prompts.quiet.mockReturnValue(record);
      const { mainWindow, showMainWindow, splash } = await startProcess();
      vi.advanceTimersByTime(1500);
      expect(splash()).toBeUndefined();
      mainWindow().emit('ready-to-show');
      expect([mainWindow().visible, mainWindow().minimized]).toEqual([false, minimized]);
      // An explicit request from the user ends the quiet state, whether the window was hidden or
      // minimised.
      showMainWindow('tray:click');
      expect([mainWindow().visible, mainWindow().minimized]).toEqual([true, false]);
    },
  );

  it('the window title stays the name of the app when the page sets another title', async () => {
    const { mainWindow } = await startProcess();
    const event = cancellable();
    mainWindow().emit('page-title-updated', event, 'Evil');
    expect([mainWindow().title, event.defaultPrevented]).toEqual(['Dadizi Desktop', true]);
  });
});

describe('closing the main window', () => {
  it('the close button only hides the main window, but a quit closes it together with the note windows', async () => {
    const { mainWindow, hostState } = await startProcess();
    const closeAll = vi.fn();
    hostState.noteWindows = { open: vi.fn(), closeAll, isNoteWindow: () => false };
    const win = mainWindow();
    win.show();
    // The array is evaluated from left to right, so `win.close()` runs first and the other values
    // show the state after it. Its result is false when a handler has prevented the closing.
    expect([win.close(), win.visible, mainWindow() === win, closeAll.mock.calls.length]).toEqual([
      false,
      false,
      true,
      0,
    ]);
    hostState.isQuitting = true;
    expect([win.close(), mainWindow(), closeAll.mock.calls.length]).toEqual([true, null, 1]);
  });

  it('after the main window has closed, showMainWindow and ensureMainWindow open a new one and keep the tray icon', async () => {
    const { shell, mainWindow, hostState, showMainWindow, ensureMainWindow, releasePageEvents } = await startProcess();
    expect(ensureMainWindow()).toBe(true);
    for (const reopen of [showMainWindow, ensureMainWindow]) {
      const old = mainWindow();
      // Without this flag, the `close` handler would only hide the window and no new one would be
      // needed.
      hostState.isQuitting = true;
      old.close();
      hostState.isQuitting = false;
      expect(reopen()).toBeFalsy();
      expect(mainWindow()).not.toBe(old);
    }
    // Three windows were opened in this test, but they share one tray icon, and only the first one
    // asked for a quiet relaunch.
    expect([shell.Tray.made, prompts.quiet.mock.calls.length]).toEqual([1, 1]);
    // The page of a reopened window hasn't been released yet, so the event must wait and then
    // arrive exactly once.
    mainWindow().emit('maximize');
    expect(sentOn(mainWindow(), 'maximize')).toEqual([]);
    releasePageEvents();
    expect(sentOn(mainWindow(), 'maximize')).toHaveLength(1);
  });
});

describe('the main page', () => {
  it('the main page is loaded again once if loading fails, but not if only an embedded frame failed or the load was cancelled', async () => {
    const { mainWindow } = await startProcess();
    const page = mainWindow().webContents;
    // The arguments follow Electron's `did-fail-load`: event, error code, description, address,
    // and whether the main frame failed.
    const fail = (code: number, isMainFrame: boolean) =>
      page.emit('did-fail-load', {}, code, 'text', 'address', isMainFrame);
    fail(-105, false);
    fail(-3, true);
    // Zero although `createWindow` has already loaded the page, because that call goes to
    // `loadURL` of the window, not of its `webContents`.
    expect(page.loadURL).toHaveBeenCalledTimes(0);
    fail(-105, true);
    fail(-105, true);
    expect(page.loadURL).toHaveBeenCalledTimes(1);
  });

  it('after a crash, the reloaded page is told when and why it crashed, and the user is not asked for permissions again', async () => {
    const { mainWindow, hostState, releasePageEvents } = await startProcess();
    const setReady = vi.fn();
    hostState.noteLinks = { setReady } as never;
    const page = mainWindow().webContents;
    page.emit('did-finish-load');
    // Lets the pending promises finish. The request for notifications is expected even though the
    // first prompt was rejected.
    await vi.advanceTimersByTimeAsync(0);
    expect([prompts.first.mock.calls.length, prompts.notification.mock.calls.length]).toEqual([1, 1]);

    // Fixes the clock, so that the time of the crash reported below is exactly 5000.
    vi.setSystemTime(5000);
    page.emit('render-process-gone', {}, { reason: 'oom', exitCode: 1 });
    // After a crash, the host keeps events and links to notes until the reloaded page is ready.
    expect(setReady.mock.calls).toEqual([[false]]);
    mainWindow().emit('maximize');
    expect(sentOn(mainWindow(), 'maximize')).toEqual([]);
    page.emit('did-finish-load');
    releasePageEvents();
    expect(sentOn(mainWindow(), 'maximize')).toHaveLength(1);
    page.emit('did-finish-load');
    // Each finished load sends one report. Only the load after the crash carries its time and
    // reason; the next one is back to 0 and null, so a crash is never reported twice.
    expect(sentOn(mainWindow(), 'renderProcessCrash')).toEqual([
      ['renderProcessCrash', 0, null],
      ['renderProcessCrash', 5000, 'oom'],
      ['renderProcessCrash', 0, null],
    ]);
    expect(prompts.first).toHaveBeenCalledTimes(1);
  });

  it('if the page crashes during an upload, app updates no longer wait for this upload', async () => {
    const { mainWindow } = await startProcess();
    // Imported after the start, so that this is the same module instance that the window code
    // uses.
    const { isPageBusy, setPageBusy } = await import('../updates/updateHold');
    setPageBusy(true);
    mainWindow().webContents.emit('render-process-gone', {}, { reason: 'oom', exitCode: 1 });
    expect(isPageBusy()).toBe(false);
  });

  it('the main page is told when its minimised window is restored without the focus, but not when it is hidden', async () => {
    const { mainWindow } = await startProcess();
    mainWindow().show();
    // `show()` may already have sent an event, so the test compares with this count instead of a
    // fixed number.
    const before = sentOn(mainWindow(), 'show').length;
    mainWindow().emit('restore');
    expect(sentOn(mainWindow(), 'show')).toHaveLength(before + 1);
    mainWindow().hide();
    // Electron can emit `restore` for a hidden window too, so the handler must check the
    // visibility itself.
    mainWindow().emit('restore');
    expect(sentOn(mainWindow(), 'show')).toHaveLength(before + 1);
  });

  it('the main page is told every second whether the mouse pointer has moved', async () => {
    const { shell, mainWindow } = await startProcess();
    const heard = () => mainWindow().webContents.sent.map(([channel]) => channel);
    vi.advanceTimersByTime(2000);
    shell.screen.cursor.x += 1;
    vi.advanceTimersByTime(2000);
    // Four seconds give four reports. The pointer moved between the second and the third, and by
    // the fourth it rests again.
    expect(heard()).toEqual(['mousenotmoving', 'mousenotmoving', 'mousemoving', 'mousenotmoving']);
  });
});
