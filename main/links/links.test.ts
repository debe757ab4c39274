import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { parseNoteDeepLink } from '../startup/hostFeatures';
import { appRoot } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { app, BrowserWindow, cancellable, dialog } from '../testing/fakeElectron';
import { handleDeepLink } from './handleDeepLink';
import { registerLinkSchemes } from './linkSchemes';
import { exemptFromNavigationGuard, installNavigationGuard, setTenantOrigin } from './navigationGuard';
import { defaultExternalOpener, openExternalGuarded } from './openExternalGuarded';

vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('../startup/hostFeatures', async (original) => ({
  ...(await original<typeof import('../startup/hostFeatures')>()),
  parseNoteDeepLink: vi.fn(() => null),
}));

describe('opening a link outside the app', () => {
  const opener = { openExternal: vi.fn(async (_address: string) => {}), confirm: vi.fn(async (_address: URL) => true) };
  beforeEach(() => {
    opener.openExternal.mockReset().mockResolvedValue(undefined);
    opener.confirm.mockReset().mockResolvedValue(true);
  });

  it.each([
    ['https://acme.example', { asked: 0, opened: ['https://acme.example/'] }],
    ['mailto:ann@acme.example', { asked: 0, opened: ['mailto:ann@acme.example'] }],
    ['zoommtg://join?id=1', { asked: 1, opened: ['zoommtg://join?id=1'] }],
    ['FILE:///etc/passwd', { asked: 0, opened: [] }],
    ['javascript:alert(1)', { asked: 0, opened: [] }],
    ['ms-msdt:/id', { asked: 0, opened: [] }],
    ['no address', { asked: 0, opened: [] }],
  ])('opening the link %s results in %o', async (address, { asked, opened }) => {
    expect(await openExternalGuarded(address, opener)).toBe(opened.length > 0);
    expect(opener.confirm).toHaveBeenCalledTimes(asked);
    expect(opener.openExternal.mock.calls.flat()).toEqual(opened);
  });

  it('a link does not open in another program when the user declines or the question can’t be shown', async () => {
    opener.confirm.mockResolvedValueOnce(false).mockRejectedValueOnce(new Error('no dialog'));
    expect(await openExternalGuarded('msteams:call', opener)).toBe(false);
    expect(await openExternalGuarded('msteams:call', opener)).toBe(false);
    expect(opener.openExternal).not.toHaveBeenCalled();
  });

  it('before a link opens another program, the user sees its scheme and the start of its address', async () => {
    dialog.showMessageBox.mockResolvedValueOnce({ response: 1 });
    expect(await defaultExternalOpener.confirm(new URL(`zoommtg:${'x'.repeat(400)}`))).toBe(false);
    expect(dialog.showMessageBox).toHaveBeenCalledWith(
      expect.objectContaining({
        message: 'Open this "zoommtg" link in another app?',
        detail: `zoommtg:${'x'.repeat(292)}…`,
      }),
    );
  });
});

describe('keeping a page from navigating away', () => {
  const page = pathToFileURL(join(appRoot, 'renderer/app.html')).href;
  const opened: string[] = [];
  const opener = {
    openExternal: async (address: string) => void opened.push(address),
    confirm: async () => false,
  };

  function guardedPage(current = page, devOrigins: string[] = []) {
    const { webContents } = new BrowserWindow();
    webContents.getURL = () => current;
    installNavigationGuard(webContents as never, { appRoot, devOrigins }, opener);
    return webContents;
  }
  async function go(webContents: BrowserWindow['webContents'], url: string) {
    const event = { ...cancellable(), url };
    webContents.emit('will-navigate', event);
    await Promise.resolve();
    return event.defaultPrevented ? 'stopped' : 'goes on';
  }
  beforeEach(() => {
    opened.length = 0;
    setTenantOrigin('https://acme.example');
  });

  it.each([
    [`${page}?noteWindow=1#/x`, 'goes on', []],
    [pathToFileURL(join(appRoot, 'renderer/other.html')).href, 'stopped', ['https://acme.example/other.html']],
    [pathToFileURL(join(appRoot, 'package.json')).href, 'stopped', []],
    ['https://elsewhere.example/', 'stopped', ['https://elsewhere.example/']],
    ['file:///users/5?tab=1#top', 'stopped', ['https://acme.example/users/5?tab=1#top']],
    ['file:///C:/users/5', 'stopped', ['https://acme.example/users/5']],
    [new URL('files/a%23b', page).href, 'stopped', ['https://acme.example/files/a%23b']],
    ['file://server/share', 'stopped', []],
  ])(
    'when a page navigates to %s, the result is "%s", and these addresses open outside the app: %j',
    async (address, outcome, outside) => {
      expect(await go(guardedPage(), address)).toBe(outcome);
      expect(opened).toEqual(outside);
    },
  );

  it('before the sign-in, a relative link in a message opens nothing', async () => {
    setTenantOrigin(null);
    expect(await go(guardedPage(), 'file:///users/5')).toBe('stopped');
    expect(opened).toEqual([]);
  });

  it('a page of the development server can reload, but no other web page can', async () => {
    const address = 'http://localhost:5173/app.html';
    expect(await go(guardedPage(address, ['http://localhost:5173']), `${address}?t=1`)).toBe('goes on');
    expect(await go(guardedPage(address), `${address}?t=1`)).toBe('stopped');
  });

  it('a link that would open a new window opens outside the app, unless the page may navigate freely', async () => {
    const webContents = guardedPage();
    const onOpen = webContents.setWindowOpenHandler.mock.lastCall?.[0];
    expect(onOpen({ url: 'https://elsewhere.example/' })).toEqual({ action: 'deny' });
    await Promise.resolve();
    expect(opened).toEqual(['https://elsewhere.example/']);
    exemptFromNavigationGuard(webContents as never);
    expect([await go(webContents, 'https://a.example/'), onOpen({ url: 'https://a.example/' })]).toEqual([
      'goes on',
      { action: 'allow' },
    ]);
  });
});

describe('links that open the app', () => {
  let main: BrowserWindow;
  const signIn = 'zerazavedidovizoroderuri://open?t=token&u=ann%40acme.example&i=5&i=6&action=chat';
  beforeEach(() => {
    main = new BrowserWindow();
    hostState.mainWindow = main as never;
  });

  it('when a sign-in link is opened, the page receives the account and its token', () => {
    handleDeepLink(['app', '--flag', signIn, 'zazizivirudivova://later?t=2']);
    const record = { sessionID: 'token', userName: 'ann@acme.example', userID: '6', session_hash: undefined };
    expect(main.webContents.sent).toEqual([['trySSOLogin', record]]);
  });

  it('a link to a note opens the note', () => {
    const deliver = vi.fn();
    hostState.noteLinks = { deliver, setReady: vi.fn(), pending: () => null };
    vi.mocked(parseNoteDeepLink).mockReturnValueOnce('42');
    handleDeepLink([' zazizivirudivova://notepad/notes/0042 ']);
    expect([deliver.mock.calls, main.webContents.sent]).toEqual([[['42']], []]);
  });

  it.each([
    'https://acme.example/',
    'ZAZIZIVIRUDIVOVA://open?t=1',
    '--link=zazizivirudivova://open?t=1',
    'https://evil.example/?t=1&x=zazizivirudivova://',
  ])('the app ignores the launch argument %s, which is not one of its links', (argument) => {
    handleDeepLink([argument]);
    expect(main.webContents.sent).toEqual([]);
  });

  it('a sign-in link causes no error when there is no main window', () => {
    hostState.mainWindow = null;
    expect(() => handleDeepLink([signIn])).not.toThrow();
  });

  it.each([
    ['win32', false, [process.execPath, [app.getAppPath()]]],
    ['win32', true, []],
    ['linux', false, []],
  ] as const)(
    'on %s (packaged: %s), the app registers itself as the program for its links',
    (platform, isPackaged, program) => {
      vi.spyOn(process, 'platform', 'get').mockReturnValue(platform);
      const setAsDefault = vi.spyOn(app, 'setAsDefaultProtocolClient');
      app.isPackaged = isPackaged;
      registerLinkSchemes();
      expect(setAsDefault.mock.calls).toEqual([['zazizivirudivova', ...program]]);
      app.isPackaged = false;
      vi.restoreAllMocks();
    },
  );
});
