import { unescape as decoded } from 'node:querystring';

/** The proxy that a request goes through; null for one that goes straight to the server. */
export type Route = URL | null;

/** The proxy that the environment names, as "http://name:password@proxy:3128" or "proxy:3128". */
export function namedProxy(variable: 'https_proxy' | 'http_proxy'): URL | null {
  const text = process.env[variable] || process.env[variable.toUpperCase()];
  const address = text ? URL.parse(/^[\w+.-]+:\/\//.test(text) ? text : `http://${text}`) : null;
  return address && /^https?:$/.test(address.protocol) ? address : null;
}

/** What browsers tell of a proxy holds no password. Who needs one has it in the environment. */
export function withPassword(proxy: URL): URL {
  const named = [namedProxy('https_proxy'), namedProxy('http_proxy')];
  return named.find((each) => each?.username && each.host === proxy.host && each.protocol === proxy.protocol) ?? proxy;
}

/** Name and password as they were before they came into an address. */
export const loginOf = ({ username, password }: URL): [name: string, password: string] => [
  decoded(username),
  decoded(password),
];

/** Reads an answer such as "PROXY a:3128; HTTPS b:443; DIRECT", in its order. Proxies of other kinds are passed over. */
export function proxyRoutes(answer: string): Route[] {
  const routes = answer.split(';').flatMap((each): Route[] => {
    const [kind = '', place = ''] = each.trim().split(/\s+/);
    if (kind.toUpperCase() === 'DIRECT') return [null];
    const scheme = { PROXY: 'http', HTTP: 'http', HTTPS: 'https' }[kind.toUpperCase()];
    const proxy = scheme ? URL.parse(`${scheme}://${place}`) : null;
    return proxy ? [withPassword(proxy)] : [];
  });
  return routes.length > 0 ? routes : [null];
}
