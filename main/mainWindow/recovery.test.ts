/*
 * Checks when the main page is reloaded: by `startCrashRecovery` after a crash, and by
 * `installPowerEvents` when the screen is unlocked. Both find the window through the shared
 * `hostState`, which is filled again before each test. The modules themselves are loaded only
 * once, so their internal state passes from one test to the next.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { MINUTE_MS } from '../../common/durations';
import { hostState } from '../startup/hostState';
import { relaunchApp } from '../startup/relaunchApp';
import { app, BrowserWindow, dialog, powerMonitor } from '../testing/fakeElectron';
import { isPageBusy, isUpdateHeld } from '../updates/updateHold';
import { installPowerEvents, markActive } from './installPowerEvents';
import { startCrashRecovery } from './startCrashRecovery';

vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('../startup/relaunchApp', () => ({ relaunchApp: vi.fn() }));
// By default nothing holds the page back, so a test must ask for a call or an upload.
vi.mock('../updates/updateHold', () => ({ isPageBusy: vi.fn(() => false), isUpdateHeld: vi.fn(() => false) }));

let win: BrowserWindow;

beforeEach(() => {
  vi.useFakeTimers();
  // A new window for each test also means a new `reload` mock that starts at zero calls.
  win = new BrowserWindow();
  Object.assign(hostState, { mainWindow: win, isQuitting: false, hasLoadedPage: true });
  vi.mocked(relaunchApp).mockClear();
});

afterEach(() => {
  vi.clearAllTimers();
  vi.useRealTimers();
});

describe('a crash of the main page', () => {
  it('the main page is reloaded only once, even if its crash is reported several times', () => {
    startCrashRecovery();
    vi.advanceTimersByTime(500);
    // This report arrives while the first reload is still pending, so it must not add a second
    // one. The report after the reload counts as a new crash.
    startCrashRecovery();
    vi.advanceTimersByTime(5000);
    expect(win.webContents.reload).toHaveBeenCalledTimes(1);
    startCrashRecovery();
    vi.advanceTimersByTime(2000);
    expect(win.webContents.reload).toHaveBeenCalledTimes(2);
  });

  it('after a crash of the main page, the app restarts if there is no window to reload', () => {
    hostState.mainWindow = null;
    startCrashRecovery();
    vi.advanceTimersByTime(2000);
    expect(relaunchApp).toHaveBeenCalledTimes(1);
  });

  it('if there is no window to reload and the main page has never loaded, the app quits with an error message, because a restart could fail too', () => {
    Object.assign(hostState, { mainWindow: null, hasLoadedPage: false });
    startCrashRecovery();
    vi.advanceTimersByTime(2000);
    expect(relaunchApp).not.toHaveBeenCalled();
    expect(dialog.showMessageBoxSync).toHaveBeenCalledTimes(1);
    expect(app.quit).toHaveBeenCalledTimes(1);
  });

  it('a crashed page is not reloaded while the app quits, even if the quit begins after the crash', () => {
    startCrashRecovery();
    // Set after the report, so the flag must be checked again when the delay ends. The second
    // report below covers a crash during the quit.
    hostState.isQuitting = true;
    vi.advanceTimersByTime(2000);
    startCrashRecovery();
    vi.advanceTimersByTime(2000);
    expect([win.webContents.reload.mock.calls, vi.mocked(relaunchApp).mock.calls]).toEqual([[], []]);
  });
});

describe('unlocking the screen', () => {
  beforeEach(() => {
    // Registers its listeners only in the first test, because later calls return at once. They
    // still reach the current window, because they look it up at each event.
    installPowerEvents();
    markActive();
  });

  it('a page that is more than five hours old is reloaded when the screen is unlocked', () => {
    // Exactly 300 minutes is not enough, because the limit itself still counts as fresh. One
    // minute later, the first unlock reloads the page and resets its age, so the second unlock
    // does nothing.
    vi.advanceTimersByTime(300 * MINUTE_MS);
    powerMonitor.emit('unlock-screen');
    expect(win.webContents.reload).not.toHaveBeenCalled();
    vi.advanceTimersByTime(MINUTE_MS);
    powerMonitor.emit('unlock-screen');
    powerMonitor.emit('unlock-screen');
    expect(win.webContents.reload).toHaveBeenCalledTimes(1);
    expect(win.webContents.sent).toEqual(Array(3).fill(['screenlock', false]));
  });

  it.each([isUpdateHeld, isPageBusy])(
    'if the screen is unlocked during a call or an upload, an old page is not reloaded until the next unlock',
    (isAtWork) => {
      // Only the first unlock sees the page at work. The refusal leaves the age unchanged, so the
      // second unlock reloads without further waiting.
      vi.mocked(isAtWork).mockReturnValueOnce(true);
      vi.advanceTimersByTime(400 * MINUTE_MS);
      powerMonitor.emit('unlock-screen');
      expect(win.webContents.reload).not.toHaveBeenCalled();
      powerMonitor.emit('unlock-screen');
      expect(win.webContents.reload).toHaveBeenCalledTimes(1);
    },
  );
});
