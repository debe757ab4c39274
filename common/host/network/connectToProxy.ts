import { type EventEmitter, once } from 'node:events';
import http, { type IncomingMessage } from 'node:http';
import net, { type Socket } from 'node:net';
import tls from 'node:tls';
import { loginOf, type Route } from './proxyRoutes';
import { trustedAuthorities } from './trustedAuthorities';

const LONGEST_WAIT_MS = 20_000;

/** Waits for an event of a connection. Rejects after `LONGEST_WAIT_MS`, or when the signal is aborted. */
async function waitFor(line: EventEmitter, event: string, signal = new AbortController().signal): Promise<unknown[]> {
  const limit = AbortSignal.timeout(LONGEST_WAIT_MS);
  try {
    return await once(line, event, { signal: AbortSignal.any([limit, signal]) });
  } catch (error) {
    signal.throwIfAborted();
    throw limit.aborted ? new Error('The proxy does not answer.') : error;
  }
}

export interface ProxyConnection {
  proxy: URL;
  socket: Socket;
}

async function reach(proxy: URL, signal?: AbortSignal): Promise<Socket> {
  const isSafe = proxy.protocol === 'https:';
  const host = proxy.hostname.replace(/^\[|\]$/g, '');
  const place = { host, port: Number(proxy.port) || (isSafe ? 443 : 80) };
  const socket = isSafe
    ? tls.connect({ ...place, ...trustedAuthorities(), servername: net.isIP(host) ? '' : host })
    : net.connect(place);
  try {
    await waitFor(socket, isSafe ? 'secureConnect' : 'connect', signal);
    return socket;
  } catch (error) {
    socket.destroy();
    throw error;
  }
}

/** Connects to the first proxy that can be reached. Null when the request needs no proxy. */
export async function connectToProxy(routes: readonly Route[], signal?: AbortSignal): Promise<ProxyConnection | null> {
  let failure: unknown;
  for (const proxy of routes) {
    signal?.throwIfAborted();
    if (!proxy) return null;
    try {
      return { proxy, socket: await reach(proxy, signal) };
    } catch (error) {
      signal?.throwIfAborted();
      failure = error;
    }
  }
  throw failure;
}

/** Returns the header with the proxy's user name and password. Empty when there is no user name. */
export function proxyAuthorizationHeader(proxy: URL): Record<string, string> {
  if (!proxy.username) return {};
  return { 'Proxy-Authorization': `Basic ${Buffer.from(loginOf(proxy).join(':')).toString('base64')}` };
}

export const PROXY_AUTHENTICATION_REQUIRED = 407;

export class ProxyRefusal extends Error {
  constructor(readonly status: number) {
    super(`The proxy has refused the connection: ${status}`);
  }
}

/** Opens a tunnel through the proxy to `target`, which is "host:port". The proxy can't read the encrypted traffic. */
export async function openTunnel(
  { proxy, socket }: ProxyConnection,
  target: string,
  signal?: AbortSignal,
): Promise<Socket> {
  const headers = { Host: target, ...proxyAuthorizationHeader(proxy) };
  const request = http.request({ method: 'CONNECT', path: target, headers, createConnection: () => socket });
  // Handles errors that come when `waitFor` no longer listens. They would otherwise be uncaught.
  request.on('error', () => {});
  request.end();
  try {
    const [{ statusCode = 0 }] = (await waitFor(request, 'connect', signal)) as [IncomingMessage];
    if (statusCode < 200 || statusCode > 299) throw new ProxyRefusal(statusCode);
    return socket;
  } catch (error) {
    socket.destroy();
    throw error;
  }
}
