import { app } from 'electron';
import { MINUTE_MS } from '../../common/durations';
import { loginOf, withPassword } from '../../common/host/network/proxyRoutes';

/**
 * Sends the password for the company's proxy to Chromium, which uses the proxy from the environment variables but
 * ignores the password in them.
 */
export function handleProxyLogin(): void {
  /** When the password was last provided, keyed by the requested address. */
  const sentAt = new Map<string, number>();
  app.on('login', (event, _page, { url }, { isProxy, host, port }, sendLogin) => {
    const proxies = ['http', 'https'].map((scheme) => withPassword(new URL(`${scheme}://${host}:${port}`)));
    const proxy = proxies.find(({ username }) => username);
    // If the proxy asks again within a minute, it has rejected the password. If it asks later, Chromium's network
    // process has probably restarted and needs the password again.
    const isRefused = Date.now() - (sentAt.get(url) ?? 0) < MINUTE_MS;
    if (!isProxy || !proxy || isRefused) return;
    sentAt.set(url, Date.now());
    event.preventDefault();
    sendLogin(...loginOf(proxy));
  });
}
