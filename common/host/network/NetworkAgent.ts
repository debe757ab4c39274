import https, { type RequestOptions } from 'node:https';
import type { Duplex } from 'node:stream';
import { isOwnAddress } from './isOwnAddress';
import { openLine, openTunnel, PROXY_LOGIN_WANTED, ProxyRefusal } from './openLine';
import type { Route } from './proxyRoutes';
import { trustedAuthorities } from './trustedAuthorities';

/** Shorter than servers keep an idle connection: one that they have just closed would fail what is sent next. */
export const keptLines = { keepAlive: true, timeout: 4000 };

export interface LineOptions extends RequestOptions {
  /** Ends the search for a way. Node tells an agent nothing of a request's own signal. */
  searchSignal?: AbortSignal;
}

/** Makes safe connections the way that the machine's settings say. What is sent over them is sent and streamed by Node. */
export class NetworkAgent extends https.Agent {
  constructor(
    private readonly findRoutes: (address: string) => Promise<Route[]>,
    private readonly onProxyLogin: () => void,
  ) {
    super(keptLines);
  }

  override createConnection(options: LineOptions, callback: (error: Error | null, stream: Duplex) => void) {
    if (isOwnAddress(options.host ?? '')) return super.createConnection(options);
    this.connect(options).then(
      (socket) => callback(null, socket),
      // Node's type names a stream here too, which a failure doesn't have.
      (error) => {
        if (error instanceof ProxyRefusal && error.status === PROXY_LOGIN_WANTED) this.onProxyLogin();
        callback(error, undefined as never);
      },
    );
    return undefined;
  }

  private async connect({ searchSignal, ...options }: LineOptions): Promise<Duplex> {
    const host = options.host?.includes(':') ? `[${options.host}]` : options.host;
    const target = `${host}:${options.port}`;
    const line = await openLine(await this.findRoutes(`https://${target}/`), searchSignal);
    const socket = line && (await openTunnel(line, target, searchSignal));
    const wanted = { ...options, ...trustedAuthorities(), ...(socket && { socket }) };
    return super.createConnection(wanted) as Duplex;
  }
}
