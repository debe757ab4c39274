import { hostNetwork } from '../network/hostNetwork';

/** Thrown when the server responds with an error instead of the file. */
export class DownloadRefused extends Error {
  constructor(readonly status: number) {
    super(`Download returned status ${status}`);
  }
}

export class RedirectRefused extends Error {
  constructor() {
    super('The download was redirected to an address that is not allowed.');
  }
}

interface Options {
  /**
   * HTTP headers. They are sent only to the origin of the first address, because they may contain the session token.
   */
  headers?: Record<string, string>;
  signal: AbortSignal;
  /** Returns true when a redirect to this address is allowed. */
  mayFollow?: (address: string) => boolean;
}

const MOST_REDIRECTS = 5;
const redirects = new Set([301, 302, 303, 307, 308]);

function nextAddress(from: URL, location: string | null): URL {
  const next = location === null ? null : URL.parse(location, from.href);
  if (!next || !/^https?:$/.test(next.protocol)) throw new RedirectRefused();
  if (from.protocol === 'https:' && next.protocol !== 'https:') throw new RedirectRefused();
  return next;
}

/** Returns the response that contains the file, after following redirects. A redirect from HTTPS to HTTP is refused. */
export async function fetchFile(url: string, { headers, signal, mayFollow = () => true }: Options): Promise<Response> {
  const first = new URL(url);
  let address = first;
  for (let count = 0; ; count++) {
    const response = await hostNetwork.fetch(address.href, {
      headers: address.origin === first.origin ? headers : undefined,
      redirect: 'manual',
      signal,
    });
    if (response.status === 200) return response;
    await response.body?.cancel();
    if (!redirects.has(response.status)) throw new DownloadRefused(response.status);
    if (count === MOST_REDIRECTS) throw new RedirectRefused();
    address = nextAddress(address, response.headers.get('location'));
    if (!mayFollow(address.href)) throw new RedirectRefused();
  }
}
