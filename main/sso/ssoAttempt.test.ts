/*
 * Drives a whole sign-in attempt through the messages of the main page and the events of fake
 * windows, and compares the messages that come back. `openSso` starts an attempt, either in the
 * app's own window or in the browser, and a redirect, a link or a request to the local server then
 * delivers the result. The pending attempt is module state that outlives a test, so each test ends
 * with `cancelSso`. The time limit runs on fake timers.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { handleDeepLink } from '../links/handleDeepLink';
import { hostState } from '../startup/hostState';
import { BrowserWindow, cancellable, session, shell } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { installSsoHandlers } from './installSsoHandlers';

vi.mock('electron', () => import('../testing/fakeElectron'));

installSsoHandlers();
const signInPage = 'https://id.example/authorize';
let main: BrowserWindow;

const openSso = (request: unknown) => fromPage(main, 'openSso', request);
const openWindow = async (state = 's') => {
  await openSso({ url: signInPage, embedded: true, state });
  return BrowserWindow.all.at(-1) as BrowserWindow;
};
/** Simulates a navigation, and returns true when it was prevented. */
const go = (win: BrowserWindow, event: string, url: string) => {
  // Handlers receive a single object that has both the address and `preventDefault`, so the same
  // object shows afterwards whether the navigation was stopped.
  const details = { ...cancellable(), url };
  win.webContents.emit(event, details);
  return details.defaultPrevented;
};
const sentMessages = () => main.webContents.sent;

beforeEach(() => {
  vi.useFakeTimers();
  BrowserWindow.all = [];
  main = new BrowserWindow();
  hostState.mainWindow = main as never;
  shell.openExternal.mockReset().mockResolvedValue(undefined);
});
afterEach(async () => {
  // This must come before the real timers return, because the attempt's time limit was set with
  // the fake ones and has to be cleared with them.
  await fromPage(main, 'cancelSso');
  vi.useRealTimers();
});

describe('how users sign in with the app’s own window', () => {
  it('the sign-in window closes when the sign-in has succeeded', async () => {
    const win = await openWindow();
    expect(win.options).toMatchObject({ parent: main, webPreferences: { partition: 'persist:sso', sandbox: true } });
    expect(go(win, 'will-navigate', 'https://id.example/password')).toBe(false);
    // The main window becomes visible here because the result has no `via: 'loopback'`.
    expect(go(win, 'will-redirect', 'https://acme.example/mobile/sso-callback?code=c&state=s')).toBe(true);
    expect([win.destroyed, main.visible, sentMessages()]).toEqual([
      true,
      true,
      [['ssoSuccess', { code: 'c', state: 's' }]],
    ]);
  });

  // The second value tells whether the navigation is stopped. The first two addresses are callback
  // addresses and never load, although their state is wrong. The last two are ordinary pages to
  // the app: one has a foreign state and the other has none, so they load as usual.
  it.each([
    ['https://acme.example/t/mobile/sso-callback?code=c&state=other', true],
    ['zazizivirudivova://sso-callback?code=c&state=other', true],
    ['https://login.partner.example/return?code=theirs&state=theirs', false],
    ['https://id.example/?code=c', false],
  ])(
    'the sign-in continues when a page redirects to an address without the expected result: %s',
    async (address, stopped) => {
      const win = await openWindow();
      expect(go(win, 'will-redirect', address)).toBe(stopped);
      expect([win.destroyed, sentMessages()]).toEqual([false, []]);
      // The attempt must still be pending at this point. An error with the right state ends it on
      // any host and without a code, and the `+` in the description is decoded to a space.
      go(win, 'will-redirect', 'https://any.example/?error=denied&error_description=No+access&state=s');
      expect(sentMessages()).toEqual([['ssoFailed', { reason: 'error', description: 'No access' }]]);
    },
  );

  it('a cancelled sign-in is reported when the user closes the window, but not when a new attempt begins', async () => {
    const first = await openWindow('first');
    const second = await openWindow('second');
    // The second `openSso` clears `pending` before it destroys the first window, so the closing of
    // that window isn't taken for a cancellation by the user.
    expect([first.destroyed, sentMessages()]).toEqual([true, []]);
    second.close();
    expect(sentMessages()).toEqual([['ssoFailed', { reason: 'cancelled' }]]);
  });

  it('a link on the sign-in page opens in the browser instead of a new window', async () => {
    const win = await openWindow();
    const onOpen = win.webContents.setWindowOpenHandler.mock.lastCall?.[0];
    expect(onOpen({ url: 'https://id.example/help' })).toEqual({ action: 'deny' });
    await vi.waitFor(() => expect(shell.openExternal).toHaveBeenCalledWith('https://id.example/help'));
  });
});

describe('how users sign in with their browser', () => {
  it('the sign-in succeeds when a link with the sign-in result opens the app', async () => {
    await openSso({ url: signInPage, state: 's' });
    expect(shell.openExternal).toHaveBeenCalledWith(signInPage);
    // The wrong state leaves the attempt pending. Of the links that follow, just one may lead to a
    // message, because a success clears `pending` and later results are then ignored.
    handleDeepLink(['app', 'zazizivirudivova://sso-callback?code=c&state=wrong']);
    handleDeepLink(['app', 'zazizivirudivova://sso-callback?code=c&state=s//']);
    handleDeepLink(['app', 'zazizivirudivova://sso-callback?code=c&state=s']);
    expect(sentMessages()).toEqual([['ssoSuccess', { code: 'c', state: 's' }]]);
  });

  it('after a sign-in in the browser, the main window does not cover the result page', async () => {
    // The local server starts before the attempt does. `beginSsoAttempt` ends an earlier attempt
    // but leaves this server running, otherwise the requests below would find nothing at the
    // address.
    const address = await fromPage(main, 'ssoLoopbackStart', {});
    await openSso({ url: signInPage, state: 's' });
    // The requests below use a real network connection, so they shouldn't depend on a faked clock.
    vi.useRealTimers();
    await fetch(`${address}?code=forged&state=other`);
    await fetch(`${address}?code=c&state=s`);
    // The forged request neither ends the attempt nor stops the server, so the second one still
    // succeeds. The main window stays hidden because the result came through the local server.
    expect([main.visible, sentMessages()]).toEqual([false, [['ssoSuccess', { code: 'c', state: 's' }]]]);
  });

  it('an error is reported when the browser can’t be opened', async () => {
    shell.openExternal.mockRejectedValue(new Error('no browser'));
    await openSso(signInPage);
    await vi.waitFor(() => expect(sentMessages()).toEqual([['ssoFailed', { reason: 'error' }]]));
  });
});

// `beginSsoAttempt` makes the attempt pending before it checks the address. Otherwise, `failSso`
// would find nothing to end and the page would get no message.
it.each([
  undefined,
  { embedded: true, state: 's' },
  { url: 'file:///etc/passwd', embedded: true },
  { url: 'ms-msdt:/id', embedded: false },
])('the sign-in fails at once when the address is not a web page: %j', async (request) => {
  await openSso(request);
  // The one window is the main window, so neither a sign-in window nor the browser has been
  // opened.
  expect([BrowserWindow.all.length, shell.openExternal.mock.calls, sentMessages()]).toEqual([
    1,
    [],
    [['ssoFailed', { reason: 'error' }]],
  ]);
});

it('the sign-in fails after three minutes', async () => {
  const win = await openWindow();
  // The limit is 180,000 ms: nothing may happen at 179,999, and the next millisecond ends the
  // attempt.
  vi.advanceTimersByTime(179_999);
  expect(sentMessages()).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(win.destroyed).toBe(true);
  expect(sentMessages()).toEqual([
    ['mainProcessError', 'Error', 'Sign-in failed. Please try again.'],
    ['ssoFailed', { reason: 'timeout' }],
  ]);
});

it('when the user signs out of the app, they are also signed out of the identity provider', async () => {
  await fromPage(main, 'ssoClearSession');
  // This is the partition that the sign-in window uses, as the first test checks. With a different
  // name here, the cookies of the identity provider would remain.
  expect(session.fromPartition('persist:sso').clearStorageData).toHaveBeenCalledTimes(1);
});
