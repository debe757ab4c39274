import http, { type ClientRequest, type IncomingMessage } from 'node:http';
import https from 'node:https';
import { pipeline, type Readable } from 'node:stream';
import { ReadableStream } from 'node:stream/web';
import { createBrotliDecompress, createGunzip, createInflate } from 'node:zlib';
import { connectToProxy, PROXY_AUTHENTICATION_REQUIRED, proxyAuthorizationHeader } from './connectToProxy';
import { isLoopbackAddress } from './isLoopbackAddress';
import { keepAliveOptions, NetworkAgent, type ProxyRequestOptions } from './NetworkAgent';
import { proxyRoutes } from './proxyRoutes';

const LONGEST_CONNECTING_MS = 20_000;
const LONGEST_SILENCE_MS = 300_000;
const MOST_REDIRECTS = 20;
const redirects = new Set([301, 302, 303, 307, 308]);
const unpacking = { gzip: createGunzip, br: createBrotliDecompress, deflate: createInflate };

function responseOf(message: IncomingMessage): Response {
  const { statusCode: status = 0, statusMessage: statusText, headersDistinct } = message;
  const headers = Object.entries(headersDistinct).flatMap(([name, values = []]) =>
    values.map((value): [string, string] => [name, value]),
  );
  // Some storage servers send compressed files even to clients that didn't ask for compression.
  const unpack = unpacking[message.headers['content-encoding'] as keyof typeof unpacking];
  const content: Readable = unpack ? pipeline(message, unpack(), () => {}) : message;
  // Prevents an unhandled error when the connection breaks before the body is read. The reader gets the error later.
  content.on('error', () => {});
  const hasNone = [204, 205, 304].includes(status);
  if (hasNone) message.resume();
  return new Response(hasNone ? null : (ReadableStream.from(content) as never), { status, statusText, headers });
}

/** Sends a request. Resolves when the response begins, before its body has arrived. */
function exchange(request: ClientRequest, body: Buffer | null, signal?: AbortSignal): Promise<Response> {
  return new Promise((resolve, reject) => {
    let message: IncomingMessage | null = null;
    const end = (reason: Error) => {
      reject(reason);
      (message ?? request).destroy(reason);
    };
    const giveUp = () => end(signal?.reason);
    signal?.addEventListener('abort', giveUp);
    request.on('close', () => signal?.removeEventListener('abort', giveUp));
    request.on('finish', () => request.setTimeout(LONGEST_SILENCE_MS));
    request.on('timeout', () => end(new Error('The server has fallen silent.')));
    request.on('error', reject);
    request.on('response', (incoming) => {
      message = incoming;
      try {
        resolve(responseOf(incoming));
      } catch (error) {
        // `Response` throws for an invalid status such as 999. The request then fails.
        end(error as Error);
      }
    });
    request.end(body);
  });
}

/**
 * Connects the host to servers. Like a browser, it uses the system's proxy settings and trusts the system's certificate
 * authorities. Node's own `fetch` and `request` do neither.
 */
export class HostNetwork {
  /** An HTTPS agent for libraries that open their own connections. */
  readonly agent = new NetworkAgent(
    (address) => this.findRoutes(address),
    () => this.onProxyLogin(),
  );
  private readonly plainAgent = new http.Agent(keepAliveOptions);

  constructor(
    /** Returns Chromium's proxy list for an address, such as "PROXY a:3128; DIRECT". */
    private readonly resolveProxy: (address: string) => Promise<string>,
    /** Called when the proxy requires a password, or rejects the one from the environment variables. */
    private readonly onProxyLogin: () => void = () => {},
  ) {}

  private findRoutes = async (address: string) => proxyRoutes(await this.resolveProxy(address));

  /** Like Node's `request`, for a body that is sent as a stream. */
  async request(address: URL, options: ProxyRequestOptions): Promise<ClientRequest> {
    const { searchSignal = options.signal } = options;
    if (address.protocol === 'https:') {
      const wanted: ProxyRequestOptions = { ...options, agent: this.agent, searchSignal };
      return https.request(address, wanted);
    }
    const isOwn = isLoopbackAddress(address.hostname);
    const line = isOwn ? null : await connectToProxy(await this.findRoutes(address.href), searchSignal);
    if (!line) return http.request(address, { ...options, agent: this.plainAgent });
    // Sends the unencrypted request to the proxy, which forwards it to the server. Few proxies allow a tunnel for
    // unencrypted requests.
    const request = http.request(address, {
      ...options,
      headers: { ...options.headers, ...proxyAuthorizationHeader(line.proxy) },
      path: `${address.origin}${address.pathname}${address.search}`,
      defaultPort: 80,
      createConnection: () => line.socket,
    });
    return request.prependListener('response', ({ statusCode }) => {
      if (statusCode === PROXY_AUTHENTICATION_REQUIRED) this.onProxyLogin();
    });
  }

  /** Like a browser's `fetch`. Redirects are followed only for requests without a body. */
  fetch = async (address: string, init: RequestInit = {}): Promise<Response> => {
    const { method = 'GET', redirect } = init;
    const signal = init.signal ?? undefined;
    const packed = init.body ? new Response(init.body) : null;
    const body = packed && Buffer.from(await packed.arrayBuffer());
    const headers = new Headers({ accept: '*/*', 'user-agent': 'node', ...Object.fromEntries(packed?.headers ?? []) });
    for (const [name, value] of new Headers(init.headers)) headers.set(name, value);
    if (body) headers.set('content-length', String(body.length));

    let place = new URL(address);
    for (let count = 0; ; count++) {
      signal?.throwIfAborted();
      const options = { method, headers: Object.fromEntries(headers), timeout: LONGEST_CONNECTING_MS };
      const request = await this.request(place, { ...options, searchSignal: signal });
      const response = await exchange(request, body, signal);
      const location = response.headers.get('location');
      if (body || redirect === 'manual' || !redirects.has(response.status) || !location) return response;
      await response.body?.cancel();
      if (count === MOST_REDIRECTS) throw new Error('The server leads in circles.');
      const next = new URL(location, place);
      if (next.origin !== place.origin) headers.delete('authorization');
      place = next;
    }
  };
}
