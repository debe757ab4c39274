import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { ALLOWED_CHANNELS } from '../../common/ipcChannels';
import { hostState } from '../startup/hostState';
import { app, BrowserWindow, ipcMain, nativeTheme } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { installAppearanceHandlers } from './installAppearanceHandlers';
import { installMainIpcHandlers } from './installMainIpcHandlers';
import { installTitleBarHandlers } from './installWindowHandlers';
import { windowScreenshot } from './windowScreenshot';

vi.mock('electron', () => import('../testing/fakeElectron'));

let win: BrowserWindow;
const openMainWindow = () => {
  win = new BrowserWindow({ title: 'Dadizi Desktop' });
  win.show();
  hostState.mainWindow = win as never;
};

beforeAll(() => {
  openMainWindow();
  installMainIpcHandlers();
  // A second call must not install the handlers again.
  installMainIpcHandlers();
});
beforeEach(openMainWindow);

it('each channel of the host has a single handler and is allowed by the bridge', () => {
  const served = [...ipcMain.requests.keys(), ...ipcMain.eventNames()] as string[];
  expect(served.filter((channel) => !ALLOWED_CHANNELS.includes(channel as never))).toEqual([]);
  expect(served.filter((channel) => ipcMain.listenerCount(channel) > 1)).toEqual([]);
  expect(served.length).toBeGreaterThan(35);
});

describe('the title bar', () => {
  it('the window leaves full screen before the close button hides it', async () => {
    await fromPage(win, 'window-minimize-button-click');
    expect([win.minimized, win.visible]).toEqual([true, true]);
    win.fullScreen = true;
    const order: string[] = [];
    win.on('leave-full-screen', () => order.push('left full screen'));
    win.on('hide', () => order.push('hidden'));
    await fromPage(win, 'window-close-button-click');
    expect(order).toEqual(['left full screen', 'hidden']);
  });

  it.each([
    { platform: 'linux', before: {}, after: { maximized: true, fullScreen: false } },
    { platform: 'linux', before: { maximized: true }, after: { maximized: false, fullScreen: false } },
    { platform: 'linux', before: { maximized: true, fullScreen: true }, after: { maximized: true, fullScreen: false } },
    { platform: 'darwin', before: {}, after: { maximized: false, fullScreen: true } },
    { platform: 'darwin', before: { fullScreen: true }, after: { maximized: false, fullScreen: false } },
  ] as const)(
    'the maximise button on $platform changes a window from $before to $after',
    async ({ platform, before, after }) => {
      ipcMain.removeAllListeners('window-maximize-button-click');
      installTitleBarHandlers(platform);
      Object.assign(win, before);
      await fromPage(win, 'window-maximize-button-click');
      expect(win).toMatchObject(after);
    },
  );

  it('the page can change the window’s title, but not to an empty one', async () => {
    for (const title of ['  Acme ', '   ', 7]) await fromPage(win, 'setWindowTitle', title);
    expect(win.title).toBe('Acme');
  });
});

it('a page can show the main window, and the window log contains the reason', async () => {
  win.hide();
  await fromPage(win, 'focus-main-window', 'ai-notepad:notes-ready');
  expect([win.visible, win.focused]).toEqual([true, false]);
  const { text } = (await fromPage(win, 'get-window-raise-trace')) as { text: string };
  expect(text).toContain('"source":"ai-notepad:notes-ready"');
});

it('when a page asks for another appearance than the system’s, the app uses it and informs every window', async () => {
  const side = new BrowserWindow();
  expect(await fromPage(win, 'dark-mode:toggle', 'light')).toBe(false);
  expect(nativeTheme.themeSource).toBe('system');
  expect(await fromPage(win, 'dark-mode:toggle', 'dark')).toBe(true);
  expect(await fromPage(win, 'dark-mode:toggle')).toBeUndefined();
  expect(await fromPage(win, 'theme:is-dark')).toBe(true);
  await fromPage(win, 'dark-mode:system');
  expect(side.webContents.sent).toEqual([
    ['theme:changed', true],
    ['theme:changed', false],
  ]);
});

it.each([
  { channel: 'dark-mode:toggle', values: ['dark'], startsDark: true },
  { channel: 'dark-mode:system', values: [], startsDark: false },
])(
  'after a restart, the appearance that was set through $channel applies before a page has loaded',
  async ({ channel, values, startsDark }) => {
    await fromPage(win, channel, ...values);
    nativeTheme.themeSource = 'system';
    for (const each of ['dark-mode:toggle', 'dark-mode:system', 'theme:is-dark']) ipcMain.removeHandler(each);
    installAppearanceHandlers();
    expect(nativeTheme.shouldUseDarkColors).toBe(startsDark);
  },
);

it('a page can read a single start-at-login setting or all of them', async () => {
  app.getLoginItemSettings.mockReturnValue({ openAtLogin: true });
  expect(await fromPage(win, 'get-login-item-setting', 'openAtLogin')).toBe(true);
  expect(await fromPage(win, 'get-login-item-setting')).toEqual({ openAtLogin: true });
});

it.each([
  { cap: 10, isEmpty: true, expected: {} },
  { cap: 10, isEmpty: false, expected: { data: 'png, 10 ', type: 'image/png' } },
  { cap: 5, isEmpty: false, expected: { data: 'jpeg', type: 'image/jpeg' } },
  { cap: 3, isEmpty: false, expected: {} },
  { cap: 0, isEmpty: false, expected: { data: 'png, 10 ', type: 'image/png' } },
])('with a limit of $cap bytes, a screenshot is a PNG, a smaller JPEG or empty', async ({ cap, isEmpty, expected }) => {
  const image = { isEmpty: () => isEmpty, toPNG: () => 'png, 10 ', toJPEG: () => 'jpeg' };
  expect(await windowScreenshot({ capturePage: async () => image } as never, cap)).toEqual(expected);
});

it('the result is empty when the screenshot of a page fails', async () => {
  const page = { capturePage: () => Promise.reject(new Error('gone')) };
  expect(await windowScreenshot(page as never, 0)).toEqual({});
});
