import https, { type RequestOptions } from 'node:https';
import type { Duplex } from 'node:stream';
import { connectToProxy, openTunnel, PROXY_AUTHENTICATION_REQUIRED, ProxyRefusal } from './connectToProxy';
import { isLoopbackAddress } from './isLoopbackAddress';
import type { Route } from './proxyRoutes';
import { trustedAuthorities } from './trustedAuthorities';

/**
 * Closes idle connections after 4 seconds, before the server does. A request on a connection that the server has just
 * closed would fail.
 */
export const keepAliveOptions = { keepAlive: true, timeout: 4000 };

export interface ProxyRequestOptions extends RequestOptions {
  /** Cancels the connection to the proxy. Needed because Node doesn't pass a request's own `signal` to its agent. */
  searchSignal?: AbortSignal;
}

/** An HTTPS agent that connects through the proxy from the system's settings. */
export class NetworkAgent extends https.Agent {
  constructor(
    private readonly findRoutes: (address: string) => Promise<Route[]>,
    private readonly onProxyLogin: () => void,
  ) {
    super(keepAliveOptions);
  }

  override createConnection(options: ProxyRequestOptions, callback: (error: Error | null, stream: Duplex) => void) {
    if (isLoopbackAddress(options.host ?? '')) return super.createConnection(options);
    this.connect(options).then(
      (socket) => callback(null, socket),
      // Node's types require a stream here, but there is none after an error.
      (error) => {
        if (error instanceof ProxyRefusal && error.status === PROXY_AUTHENTICATION_REQUIRED) this.onProxyLogin();
        callback(error, undefined as never);
      },
    );
    return undefined;
  }

  private async connect({ searchSignal, ...options }: ProxyRequestOptions): Promise<Duplex> {
    const host = options.host?.includes(':') ? `[${options.host}]` : options.host;
    const target = `${host}:${options.port}`;
    const line = await connectToProxy(await this.findRoutes(`https://${target}/`), searchSignal);
    const socket = line && (await openTunnel(line, target, searchSignal));
    const wanted = { ...options, ...trustedAuthorities(), ...(socket && { socket }) };
    return super.createConnection(wanted) as Duplex;
  }
}
