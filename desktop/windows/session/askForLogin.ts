import type { Protocol } from 'devtools-protocol';
import { namedProxy } from '../../../common/host/network/proxyRoutes';
import { app } from '../../app/app';
import { createEvent } from '../createEvent';

/** Chromium tells of passwords that are wanted only for requests that it holds. */
export const heldForLogin = (): Protocol.Fetch.RequestPattern[] =>
  namedProxy('https_proxy')?.username || namedProxy('http_proxy')?.username ? [{ urlPattern: 'http*' }] : [];

/** Asks the host for the password that a proxy or a server wants. Where it has none, the browser does what it does. */
export function askForLogin(asked: Protocol.Fetch.AuthRequiredEvent): Promise<Protocol.Fetch.AuthChallengeResponse> {
  const { source, origin, scheme, realm } = asked.authChallenge;
  const { protocol, hostname: host, port } = new URL(origin);
  const place = { host, port: Number(port) || (protocol === 'https:' ? 443 : 80) };
  return new Promise((resolve) => {
    const event = createEvent();
    const answer = (username?: string, password = '') =>
      resolve(username ? { response: 'ProvideCredentials', username, password } : { response: 'CancelAuth' });
    app.emit(
      'login',
      event,
      null,
      { url: asked.request.url },
      { isProxy: source === 'Proxy', scheme, realm, ...place },
      answer,
    );
    if (!event.defaultPrevented) resolve({ response: 'Default' });
  });
}
