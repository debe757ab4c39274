/*
 * Checks the second sign-in step from the main page's request to the message it gets back.
 * `openStep` sends `openTwofaWindow` and returns the newest window, `reach` simulates a loaded
 * page, and `told` reads what the main page was sent. Server answers come from `respond`, which a
 * test can replace at any moment, because the mocked `hostNetwork.fetch` calls it anew for each
 * request. The windows, `tokens` and `respond` are shared variables, so `beforeEach` resets them
 * before each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { installMenuMessageHandlers } from '../menus/installMenuMessageHandlers';
import { hostNetwork } from '../network/hostNetwork';
import { hostState } from '../startup/hostState';
import { BrowserWindow, cancellable, shell } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { installSsoHandlers } from './installSsoHandlers';

vi.mock('electron', () => import('../testing/fakeElectron'));

installSsoHandlers();
installMenuMessageHandlers();
const COMPANY = 'https://acme.example:8443';
let main: BrowserWindow;
let respond: () => unknown;
const tokens: unknown[] = [];

const openStep = async (url = '/step') => {
  await fromPage(main, 'openTwofaWindow', { domain: 'acme.example:8443', token: 't', userId: 7, url });
  const win = BrowserWindow.all.at(-1) as BrowserWindow;
  // `loadURL` runs only after the login cookie has been set, so the call is polled for. It never
  // comes when the step's address is refused, and `openStep` then rejects.
  if (win !== main) await vi.waitFor(() => expect(win.loadURL).toHaveBeenCalledWith(`${COMPANY}/step`));
  return win;
};
const reach = (win: BrowserWindow, path: string) => win.webContents.emit('did-navigate', {}, COMPANY + path);
const told = () => main.webContents.sent;
const user = (fields: object) => () => ({ ms_response: { user: { id: 7, ...fields } } });

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  tokens.length = 0;
  respond = user({ do_2fa: true });
  BrowserWindow.all = [];
  main = new BrowserWindow();
  hostState.mainWindow = main as never;
  shell.openExternal.mockReset().mockResolvedValue(undefined);
  vi.spyOn(hostNetwork, 'fetch').mockImplementation(async (address, { headers } = {}) => {
    // Only the path is kept, because the query contains the current time and would differ on each
    // run.
    tokens.push([new URL(address).pathname, new Headers(headers).get('authorization')]);
    return new Response(JSON.stringify(respond()));
  });
});
afterEach(() => void vi.useRealTimers());

// `isPassed` needs both the id 7 and a `do_2fa` that is exactly `false`. A missing field is
// therefore not a confirmation, and a missing user gives the id text "undefined", which doesn't
// equal "7".
it.each([
  ['still asks for the second step', user({ do_2fa: true })],
  ['does not mention the second step', user({})],
  ['responds with another user', () => ({ ms_response: { user: { id: 8, do_2fa: false } } })],
  ['responds without a user', () => ({})],
])('the sign-in waits when the server %s, even if the address of the page claims success', async (_, says) => {
  const win = await openStep();
  respond = says;
  reach(win, '/passed?do_2fa=false');
  await vi.waitFor(() => expect(tokens).toEqual([['/api/webchatdata.json', 'Bearer t']]));
  // A minute would hold twenty pauses of 3 seconds, yet there is still one request: a response
  // without confirmation ends the asking until another page loads. Only failed requests are
  // repeated.
  await vi.advanceTimersByTimeAsync(60_000);
  expect([win.destroyed, told(), tokens.length]).toEqual([false, [], 1]);
});

it('the sign-in window closes when the server confirms the second step, even after a failed request', async () => {
  const win = await openStep();
  // The first request fails and prepares the confirmation for the second one, which follows after
  // the 3-second pause in `retryUntilResponse`.
  respond = () => {
    respond = user({ do_2fa: false });
    throw new Error('the network is gone');
  };
  reach(win, '/');
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(1000);
    expect([win.destroyed, told()]).toEqual([true, [['twofaSuccess']]]);
  });
});

it.each([
  ['the user closes the window', (win: BrowserWindow) => win.close(), [['twofaClosed']]],
  [
    'the page in its window can’t load',
    (win: BrowserWindow) => win.webContents.emit('did-fail-load', {}, -102, 'ERR_CONNECTION_REFUSED', '', true),
    [['twofaFailed', 'Could not connect to the specified session. (ERR_CONNECTION_REFUSED)']],
  ],
  ['the main page has cancelled the sign-in', () => fromPage(main, 'loggedOut'), []],
])('the second sign-in step ends when %s', async (_, end, expected) => {
  const win = await openStep();
  reach(win, '/step');
  await end(win);
  await vi.waitFor(() => expect([win.destroyed, told()]).toEqual([true, expected]));
});

it('the window for the second sign-in step does not leave the company’s site', async () => {
  const win = await openStep();
  // Without a loaded page, `pages` would still be 0, and the first prevented navigation would end
  // the whole step with `twofaFailed`.
  reach(win, '/step');
  const go = (url: string) => {
    const event = { ...cancellable(), url };
    win.webContents.emit('will-navigate', event, url);
    return event.defaultPrevented;
  };
  expect([go(`${COMPANY}/next`), go('https://acme.example/'), go('https://help.example/')]).toEqual([
    false,
    true,
    true,
  ]);
  await vi.waitFor(() => expect(shell.openExternal.mock.lastCall).toEqual(['https://help.example/']));
  // The address is refused before `loadURL`, so the wait in `openStep` fails and its error is
  // dropped. The window that was open before closes without a message, which leaves `twofaFailed`
  // as the only one.
  await openStep('https://elsewhere.example/step').catch(() => {});
  expect(told()).toEqual([['twofaFailed', expect.stringContaining('https://elsewhere.example/step')]]);
});
