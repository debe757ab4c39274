/*
 * Runs the real local server and sends it requests with `fetch`, as a browser would after the
 * sign-in. `onCallback` takes the place of the sign-in attempt: its return value decides whether
 * the server stops and which result page it sends. The server is module state, so it is stopped
 * after each test. The last test checks the colour option of the result page without a server.
 */
import { once } from 'node:events';
import { connect } from 'node:net';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { startSsoLoopback, stopSsoLoopback } from './ssoLoopback';
import { ssoResultPageOptions } from './ssoResultPage';

vi.mock('electron', () => import('../testing/fakeElectron'));

/**
 * The empty hint and the colour name are both invalid on purpose. The first test expects the
 * English hint and the default colour in their place.
 */
const options = ssoResultPageOptions.parse({ strings: { heading: 'Angemeldet', hint: '' }, theme: { accent: 'red' } });
const onCallback = vi.fn();
const start = async () => (await startSsoLoopback(onCallback, options)) ?? '';
/**
 * Any response counts, even a 404. Only a failed connection means that the server has stopped.
 */
const isListening = (address: string) =>
  fetch(new URL('/other', address)).then(
    () => true,
    () => false,
  );

beforeEach(() => {
  onCallback.mockReset().mockReturnValue(true);
});
afterEach(stopSsoLoopback);

describe('how the local server receives the sign-in result', () => {
  it('the local server passes the sign-in result to the app, returns the result page and stops', async () => {
    const address = await start();
    expect(address).toMatch(/^http:\/\/127\.0\.0\.1:\d+\/sso-callback$/);
    // This connection never sends a request, like one that a browser opens in advance. The server
    // has to close it as well, or the wait for its `close` event below would not end.
    const inAdvance = connect(Number(new URL(address).port), '127.0.0.1');
    await once(inAdvance, 'connect');
    // The empty `error` is read as no error, so this still counts as a success.
    const response = await fetch(`${address}?code=c&state=s&error=`);
    const page = await response.text();
    expect(onCallback.mock.calls).toEqual([[{ code: 'c', state: 's', via: 'loopback' }]]);
    expect([response.status, response.headers.get('cache-control'), response.headers.get('referrer-policy')]).toEqual([
      200,
      'no-store',
      'no-referrer',
    ]);
    expect(page).toContain('<h1>Angemeldet</h1>');
    expect(page).toContain('You can close this tab.');
    expect(page).toContain('--outcome: #558A42');
    await once(inAdvance, 'close');
    expect(await isListening(address)).toBe(false);
  });

  it('the local server sends the whole result page, even if the sign-in ends in the meantime', async () => {
    const address = await start();
    // The attempt ends while the request is being handled. The response is already in
    // `openResponses` by then, so the connections are closed only after the page has been sent.
    onCallback.mockImplementation(() => {
      stopSsoLoopback();
      return true;
    });
    const page = await fetch(`${address}?code=c&state=s`).then((response) => response.text());
    expect(page.trimEnd()).toMatch(/<\/html>$/);
  });

  it('the local server keeps running after an unexpected request', async () => {
    const address = await start();
    expect((await fetch(new URL('/favicon.ico', address))).status).toBe(404);
    expect(onCallback).not.toHaveBeenCalled();
    onCallback.mockReturnValueOnce(false);
    const page = await fetch(`${address}?code=forged&state=other`).then((response) => response.text());
    expect(page).toContain('Sign-in didn&#39;t complete');
    // A second start keeps the running server and its port. A new server would ask the system for
    // another free port, and the address that the identity provider already has could stop
    // working.
    expect(await start()).toBe(address);
    await fetch(`${address}?code=c&state=s`);
    expect(onCallback).toHaveBeenCalledTimes(2);
  });

  it('HTML in the identity provider’s message is shown as text on the result page', async () => {
    const address = await start();
    const text = `<script>alert("1")</script>${'x'.repeat(400)}`;
    const query = new URLSearchParams({ error: 'denied', state: 's', error_description: text });
    const page = await fetch(`${address}?${query}`).then((response) => response.text());
    // The markup has 27 characters, so 273 of the 400 letters fit into the limit of 300. The text
    // is cut before it is escaped, so `&lt;` counts as one character. `onCallback` still gets the
    // full text.
    expect(page).toContain(`&lt;script&gt;alert(&quot;1&quot;)&lt;/script&gt;${'x'.repeat(273)}</div>`);
    expect(onCallback.mock.calls[0]?.[0]).toMatchObject({ error: 'denied', errorDescription: text });
  });
});

// Spaces around a colour are removed. Five digits are no valid length, and text after a valid
// colour makes the whole value invalid.
it.each([
  [' #abc ', '#abc'],
  ['#A1B2C3', '#A1B2C3'],
  ['#12345', '#558A42'],
  ['#fff;} body { display: none', '#558A42'],
  [undefined, '#558A42'],
])('if the company’s colour is %j, the sign-in result page uses %s', (accent, color) => {
  expect(ssoResultPageOptions.parse({ theme: { accent } }).theme.accent).toBe(color);
});
