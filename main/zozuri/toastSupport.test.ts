/*
 * Tests the toast's handlers and the capture permissions against a fake Electron. Before each
 * test, the windows are created anew and the handlers are installed again. `fromToast` plays the
 * synchronous messages of the toast's page, `fromPage` sends those of the main page, and
 * `systemOf` replaces the operating system. The pure functions for bounds and colours are called
 * directly.
 */
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { getPopupCorner } from '../screencapture/uploads/popupCorner';
import { hostFolder } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { BrowserWindow, ipcMain, resetFakeElectron } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import {
  type CaptureSystem,
  fixTargetFor,
  openSettings,
  readCapturePermissions,
  readSettingsTarget,
  requestMicrophone,
} from './capturePermissions';
import { grownToastBounds, installToastHandlers, onPopupThemeChange, sanitizeToastTheme } from './toastSupport';

// Vitest moves this call above the imports, so the modules under test load the fake as well.
// `systemPreferences` can be empty, because the permission tests pass their own system.
vi.mock('electron', async () => ({
  ...(await import('../testing/fakeElectron')),
  systemPreferences: {},
}));

let main: BrowserWindow;
let toast: BrowserWindow;

beforeEach(() => {
  // Without this, the handlers of earlier tests would also answer, because `installToastHandlers`
  // adds listeners each time.
  ipcMain.removeAllListeners();
  resetFakeElectron();
  main = new BrowserWindow();
  hostState.mainWindow = main as never;
  toast = new BrowserWindow({ x: 16, y: 760, width: 420, height: 124 });
  installToastHandlers();
});

/** Sends a message from the toast's page or from another page, and returns the host's synchronous response. */
function fromToast(channel: string, value?: unknown, file = '_zozuriPanel/zozuriToast.html'): unknown {
  // `isZozuriToastWindow` reads the URL from the web contents, so it must change together with the
  // URL of the frame.
  const url = `file://${join(hostFolder, file)}`;
  toast.webContents.getURL = () => url;
  const event = { sender: toast.webContents, senderFrame: { url, parent: null }, returnValue: undefined };
  ipcMain.emit(channel, event, value);
  return event.returnValue;
}

test('the toast gets its texts from the host, and the colours of the main page', async () => {
  expect(fromToast('zozuri:toast-strings')).toMatchObject({
    callDetected: '{{app}} call detected',
    dismiss: 'Dismiss',
  });
  const ask = (app: string) => fromToast('zozuri:toast-context', { app });
  // No theme has arrived yet, so the system's setting decides. The theme is kept between tests, so
  // a test placed before this one must not set it. The request also registers the toast for the
  // theme that is sent below.
  expect(ask(' ZOOM-web ')).toEqual({ appName: 'Zoom', theme: { dark: false } });

  const listener = vi.fn();
  // Throws to show that the next listener and the toast's page still get the theme.
  onPopupThemeChange(() => {
    throw new Error('gone');
  });
  onPopupThemeChange(listener);
  const theme = { dark: true, accent: '#123456' };
  await fromPage(main, 'zozuri:setToastTheme', theme);
  // Text isn't a theme, so it reaches neither the listener nor the toast. Both therefore have just
  // one entry below.
  await fromPage(main, 'zozuri:setToastTheme', 'dark');
  expect(listener.mock.calls).toEqual([[theme]]);
  expect(toast.webContents.sent).toEqual([['zozuri:toast-theme', theme]]);
  expect(ask('pidgin')).toEqual({ appName: null, theme });
});

test('only the page of the meeting toast can resize its window', () => {
  fromToast('zozuri:toast-height', 180, 'upload-toast/index.html');
  expect(toast.bounds.height).toBe(124);
  fromToast('zozuri:toast-height', 180);
  // The lower edge stays in place: 760 + 124 and 704 + 180 are both 884.
  expect(toast.bounds).toEqual({ x: 16, y: 704, width: 420, height: 180 });
});

// The middle of the work area is at 450. A toast at 760 has its middle at 822, so it grows by 56
// upwards, to 704. At 16 its middle is at 78, so its upper edge stays.
test.each([
  ['grows upwards in a lower corner', 760, 180, { y: 704, height: 180 }],
  ['grows downwards in an upper corner', 16, 179.2, { y: 16, height: 180 }],
  ['grows only up to its maximum height', 16, 400, { y: 16, height: 260 }],
  ['keeps its size if the page needs less height', 16, 100, null],
  ['keeps its size if the height is not a number', 16, '180', null],
])('when its page requests a height, the toast %s', (_case, y, height, grown) => {
  const bounds = { x: 16, y, width: 420, height: 124 };
  const workArea = { x: 0, y: 0, width: 1600, height: 900 };
  expect(grownToastBounds(bounds, height, workArea)).toEqual(grown && { ...bounds, ...grown });
});

test('the page can choose the corner of the screen in which toasts appear', async () => {
  await fromPage(main, 'zozuri:setToastCorner', 'bottom-left');
  await fromPage(main, 'zozuri:setToastCorner', 'center');
  expect(getPopupCorner()).toBe('bottom-left');
});

test('values that are not colours are removed from the theme of the toasts', () => {
  const surface = 'rgb(1, 2, 3)';
  // `dark` must be exactly true, and `other` is no known field although `red` is a colour. `muted`
  // has 74 characters, but only 4 after trimming, so it passes the limit.
  const given = {
    dark: 'yes',
    surface: ` ${surface} `,
    text: 'url(evil)',
    muted: `#fff${' '.repeat(70)}`,
    other: 'red',
  };
  expect(sanitizeToastTheme(given)).toEqual({ dark: false, surface, muted: '#fff' });
  // Fits the pattern, but its 65 characters are one more than allowed.
  expect(sanitizeToastTheme({ border: `rgb(${'1'.repeat(60)})` })).toEqual({ dark: false });
  expect(sanitizeToastTheme(null)).toBeNull();
});

/**
 * `mediaStatus` reads the status on each call, so after `askForMicrophone` it reports `granted`,
 * as if the user had agreed.
 */
function systemOf(platform: NodeJS.Platform, status: string) {
  const system = { platform, status, mediaStatus: () => system.status, openExternal: vi.fn(async () => {}) };
  const askForMicrophone = vi.fn(async () => {
    system.status = 'granted';
  });
  return Object.assign(system, { askForMicrophone }) satisfies CaptureSystem;
}

// Only macOS with an undecided permission leads to a question. After a refusal, the user isn't
// asked again.
test.each([
  ['darwin', 'not-determined', 'granted', 1],
  ['darwin', 'denied', 'denied', 0],
  ['darwin', 'strange', 'unknown', 0],
  ['win32', 'not-determined', 'not-determined', 0],
  ['linux', 'denied', 'granted', 0],
] as const)(
  'on %s with the microphone permission "%s", the request for the microphone returns "%s" and asks the user %i times',
  async (platform, status, expected, asked) => {
    const system = systemOf(platform, status);
    expect(await requestMicrophone(system)).toBe(expected);
    expect(system.askForMicrophone).toHaveBeenCalledTimes(asked);
  },
);

test.each([
  ['darwin', 'mic', 'x-apple.systempreferences:com.apple.preference.security?Privacy_Microphone'],
  ['darwin', 'system', 'x-apple.systempreferences:com.apple.preference.security?Privacy_ScreenCapture'],
  ['win32', 'mic', 'ms-settings:privacy-microphone'],
  ['win32', 'system', 'ms-settings:sound'],
  ['linux', 'mic', null],
] as const)(
  'on %s, when the sound source "%s" is blocked, the settings page that opens is %s',
  async (platform, source, page) => {
    const system = systemOf(platform, 'denied');
    // Without a page, `openSettings` must return false and open nothing.
    expect(await openSettings(fixTargetFor(source, readCapturePermissions(system)), system)).toBe(page !== null);
    expect(system.openExternal.mock.calls).toEqual(page ? [[page]] : []);
  },
);

test('only known pages of the system’s settings can be opened', async () => {
  // Every plain object inherits `toString`, so a careless lookup by name would accept it.
  expect(['screen', 'toString', 7].map(readSettingsTarget)).toEqual(['screen', null, null]);
  expect(await openSettings('screen', systemOf('win32', 'granted'))).toBe(false);
});
