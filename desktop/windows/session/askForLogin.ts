import type { Protocol } from 'devtools-protocol';
import { proxyFromEnvironment } from '../../../common/host/network/proxyRoutes';
import { app } from '../../app/app';
import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { createEvent } from '../createEvent';

const GREETING = '://proxy.invalid/';
const LONGEST_GREETING_MS = 3000;

/**
 * Pauses the requests of `sendProxyLogin`, because Chromium asks the host for a proxy's password only during paused
 * requests.
 */
export const proxyLoginPattern: Protocol.Fetch.RequestPattern = { urlPattern: `*${GREETING}*` };

/**
 * Sends a first request through the proxy, with the password from the environment. Chromium remembers the password for
 * all later requests, and doesn't have to ask the user.
 */
export async function sendProxyLogin(page: DevToolsSession): Promise<void> {
  const schemes = (['http', 'https'] as const).filter((scheme) => proxyFromEnvironment(`${scheme}_proxy`)?.username);
  const greetings = schemes.map(
    (scheme) =>
      `fetch('${scheme}${GREETING}', { mode: 'no-cors', signal: AbortSignal.timeout(${LONGEST_GREETING_MS}) })`,
  );
  if (schemes.length === 0) return;
  await page.send('Runtime.evaluate', { expression: `Promise.allSettled([${greetings}])`, awaitPromise: true });
}

/**
 * Asks the host for the password of a proxy or server, with the event `login`. If the host doesn't handle the event,
 * Chromium may ask the user.
 */
export function askForLogin(asked: Protocol.Fetch.AuthRequiredEvent): Promise<Protocol.Fetch.AuthChallengeResponse> {
  const { source, origin, scheme, realm } = asked.authChallenge;
  const { protocol, hostname: host, port } = new URL(origin);
  const place = { host, port: Number(port) || (protocol === 'https:' ? 443 : 80) };
  const details = { isProxy: source === 'Proxy', scheme, realm, ...place };
  return new Promise((resolve) => {
    const event = createEvent();
    const respond = (username?: string, password = '') =>
      resolve(username ? { response: 'ProvideCredentials', username, password } : { response: 'CancelAuth' });
    app.emit('login', event, null, { url: asked.request.url }, details, respond);
    if (!event.defaultPrevented) resolve({ response: 'Default' });
  });
}
