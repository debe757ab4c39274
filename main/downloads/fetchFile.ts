import { hostNetwork } from '../network/hostNetwork';

/** An answer that is no file; carries the server's status. */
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
  /** For the first host alone: they may carry the person's session. */
  headers?: Record<string, string>;
  signal: AbortSignal;
  /** Whether the download may go on at this address. */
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

/** The answer that holds the file, wherever the server leads; never from a safe connection to another. */
export async function fetchFile(url: string, { headers, signal, mayFollow = () => true }: Options): Promise<Response> {
  const first = new URL(url);
  let address = first;
  for (let count = 0; ; count++) {
    const answer = await hostNetwork.fetch(address.href, {
      headers: address.origin === first.origin ? headers : undefined,
      redirect: 'manual',
      signal,
    });
    if (answer.status === 200) return answer;
    await answer.body?.cancel();
    if (!redirects.has(answer.status)) throw new DownloadRefused(answer.status);
    if (count === MOST_REDIRECTS) throw new RedirectRefused();
    address = nextAddress(address, answer.headers.get('location'));
    if (!mayFollow(address.href)) throw new RedirectRefused();
  }
}
