import { app } from 'electron';
import { loginOf, withPassword } from '../../common/host/network/proxyRoutes';

/** Pages take the way of the environment's proxy too, but browsers leave out the password that stands there. */
export function answerProxyLogin(): void {
  const answered = new Set<string>();
  app.on('login', (event, _page, { url }, { isProxy, host, port }, answer) => {
    const proxies = ['http', 'https'].map((scheme) => withPassword(new URL(`${scheme}://${host}:${port}`)));
    const proxy = proxies.find(({ username }) => username);
    // Asked again for the same, it has refused the password.
    if (!isProxy || !proxy || answered.has(url)) return;
    answered.add(url);
    event.preventDefault();
    answer(...loginOf(proxy));
  });
}
