import { unescape as decoded } from 'node:querystring';

/** A proxy, or null for a direct connection. */
export type Route = URL | null;

/** Returns the proxy from an environment variable, such as "http://name:password@proxy:3128" or "proxy:3128". */
export function proxyFromEnvironment(variable: 'https_proxy' | 'http_proxy'): URL | null {
  const text = process.env[variable] || process.env[variable.toUpperCase()];
  const address = text ? URL.parse(/^[\w+.-]+:\/\//.test(text) ? text : `http://${text}`) : null;
  return address && /^https?:$/.test(address.protocol) ? address : null;
}

/**
 * Adds the user name and password from the environment variables to a proxy's address, because Chromium's proxy list
 * doesn't contain them.
 */
export function withPassword(proxy: URL): URL {
  const named = [proxyFromEnvironment('https_proxy'), proxyFromEnvironment('http_proxy')];
  return named.find((each) => each?.username && each.host === proxy.host && each.protocol === proxy.protocol) ?? proxy;
}

/** Returns the user name and password from a proxy's address, without URL encoding. */
export const loginOf = ({ username, password }: URL): [name: string, password: string] => [
  decoded(username),
  decoded(password),
];

/** Parses a proxy list such as "PROXY a:3128; HTTPS b:443; DIRECT". Skips other kinds of proxies. */
export function proxyRoutes(proxyList: string): Route[] {
  const routes = proxyList.split(';').flatMap((each): Route[] => {
    const [kind = '', place = ''] = each.trim().split(/\s+/);
    if (kind.toUpperCase() === 'DIRECT') return [null];
    const scheme = { PROXY: 'http', HTTP: 'http', HTTPS: 'https' }[kind.toUpperCase()];
    const proxy = scheme ? URL.parse(`${scheme}://${place}`) : null;
    return proxy ? [withPassword(proxy)] : [];
  });
  return routes.length > 0 ? routes : [null];
}
