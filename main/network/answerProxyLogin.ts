import { app } from 'electron';
import { MINUTE_MS } from '../../common/durations';
import { loginOf, withPassword } from '../../common/host/network/proxyRoutes';

/** Pages take the way of the environment's proxy too, but browsers leave out the password that stands there. */
export function answerProxyLogin(): void {
  /** When the password was last given for an address. */
  const answered = new Map<string, number>();
  app.on('login', (event, _page, { url }, { isProxy, host, port }, answer) => {
    const proxies = ['http', 'https'].map((scheme) => withPassword(new URL(`${scheme}://${host}:${port}`)));
    const proxy = proxies.find(({ username }) => username);
    // Asked again for the same at once, it has refused the password. Later the browser's network has been started anew.
    const isRefused = Date.now() - (answered.get(url) ?? 0) < MINUTE_MS;
    if (!isProxy || !proxy || isRefused) return;
    answered.set(url, Date.now());
    event.preventDefault();
    answer(...loginOf(proxy));
  });
}
