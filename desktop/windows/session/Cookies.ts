/*
 * Reads, writes and deletes cookies through DevTools `Storage` commands, converting between
 * Electron's and Chromium's cookie fields. Nothing is cached: `get` fetches the whole list each
 * time, converts it and filters it here, because the command is sent without a filter. `remove`
 * relies on `get` to learn the domain and path of what it must overwrite.
 */
import type { Protocol } from 'devtools-protocol';
import type { Cookie, CookiesGetFilter, CookiesSetDetails } from 'electron';
import type { DevToolsSession } from '../chromium/DevToolsConnection';

type CookieName = { name: string; domain: string; path: string };

const sameSiteNames = { Strict: 'strict', Lax: 'lax', None: 'no_restriction' } as const;

/** The cookies of one session. If the session's browser isn't running, each method starts it. */
export class Cookies {
  constructor(private readonly browser: () => Promise<DevToolsSession>) {}

  async get(filter: CookiesGetFilter = {}): Promise<Cookie[]> {
    const { cookies } = await (await this.browser()).send('Storage.getCookies', {});
    return cookies.map(toElectron).filter((cookie) => matches(cookie, filter));
  }

  async set(details: CookiesSetDetails): Promise<void> {
    const { url, name = '', value = '', domain, path, secure, httpOnly, expirationDate, sameSite } = details;
    // Looks the table up backwards: 'no_restriction' gives 'None'. For 'unspecified' or a missing
    // value nothing is found, and the field is left out below.
    const site = Object.entries(sameSiteNames).find(([, own]) => own === sameSite)?.[0];
    const cookie: Protocol.Network.CookieParam = {
      url,
      name,
      value,
      // With a dot at the beginning of the domain, the cookie is also sent to subdomains.
      ...(domain === undefined ? {} : { domain: /\.(?!\d+$)/.test(domain) ? `.${domain.replace(/^\./, '')}` : domain }),
      ...(path === undefined ? {} : { path }),
      secure: secure ?? false,
      httpOnly: httpOnly ?? false,
      ...(expirationDate === undefined ? {} : { expires: expirationDate }),
      ...(site === undefined ? {} : { sameSite: site as Protocol.Network.CookieSameSite }),
    };
    await (await this.browser()).send('Storage.setCookies', { cookies: [cookie] });
  }

  /**
   * Deletes a cookie by replacing it with an expired one, because Chromium's `Storage` commands can't delete a single
   * cookie.
   */
  async remove(url: string, name: string): Promise<void> {
    // Several cookies can share the name, for example with different paths or from a parent
    // domain. All that match the URL are removed.
    const found = await this.get({ url, name });
    // Name, domain and path must stay the same, or a second cookie would be set instead. `expires`
    // counts seconds from 1970, so 1 is long past.
    const expired = found.map((cookie) => ({ ...(cookie as CookieName), value: '', url, expires: 1 }));
    if (expired.length > 0) await (await this.browser()).send('Storage.setCookies', { cookies: expired });
  }
}

/**
 * Chromium marks a cookie for subdomains by a leading dot, so '.example.com' gives `hostOnly`
 * false and 'example.com' gives true.
 */
function toElectron(cookie: Protocol.Network.Cookie): Cookie {
  const { name, value, domain, path, secure, httpOnly, session, expires, sameSite } = cookie;
  return {
    name,
    value,
    domain,
    hostOnly: !domain.startsWith('.'),
    path,
    secure,
    httpOnly,
    session,
    ...(session ? {} : { expirationDate: expires }),
    sameSite: sameSite ? sameSiteNames[sameSite] : 'unspecified',
  };
}

function matches(cookie: Cookie, filter: CookiesGetFilter): boolean {
  const host = cookie.domain?.replace(/^\./, '') ?? '';
  // The dot before the host matters: a cookie of '.example.com' fits 'app.example.com', but not
  // 'notexample.com'.
  const isWithin = (name: string) => name === host || (!cookie.hostOnly && name.endsWith(`.${host}`));
  if (filter.url) {
    // An invalid URL throws here, so `get` rejects if there are cookies to check.
    const { hostname, pathname, protocol } = new URL(filter.url);
    if (!isWithin(hostname) || !pathname.startsWith(cookie.path ?? '/')) return false;
    if (cookie.secure && protocol !== 'https:') return false;
  }
  // This works the other way round from `isWithin`: the filter 'example.com' also selects cookies
  // that belong to 'app.example.com'.
  const domain = filter.domain?.replace(/^\./, '');
  return (
    (filter.name === undefined || cookie.name === filter.name) &&
    (domain === undefined || host === domain || host.endsWith(`.${domain}`)) &&
    (filter.path === undefined || cookie.path === filter.path) &&
    (filter.secure === undefined || cookie.secure === filter.secure) &&
    (filter.session === undefined || cookie.session === filter.session)
  );
}
