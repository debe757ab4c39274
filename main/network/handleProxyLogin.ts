import { app } from 'electron';
import { MINUTE_MS } from '../../common/durations';
import { loginOf, withPassword } from '../../common/host/network/proxyRoutes';

/**
 * Gives Chromium the password for the company's proxy. Chromium reads the proxy from the environment variables, but
 * ignores the password in them.
 */
export function handleProxyLogin(): void {
  /** Time at which Chromium last received the password, keyed by the requested address. */
  const sentAt = new Map<string, number>();
  app.on('login', (event, _page, { url }, { isProxy, host, port }, sendLogin) => {
    const proxies = ['http', 'https'].map((scheme) => withPassword(new URL(`${scheme}://${host}:${port}`)));
    const proxy = proxies.find(({ username }) => username);
    // If Chromium asks for the password again within a minute, the proxy has rejected it. If it asks later, its network
    // process has probably restarted and lost the password.
    const isRefused = Date.now() - (sentAt.get(url) ?? 0) < MINUTE_MS;
    if (!isProxy || !proxy || isRefused) return;
    sentAt.set(url, Date.now());
    event.preventDefault();
    sendLogin(...loginOf(proxy));
  });
}
