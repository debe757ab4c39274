import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { renderSsoResultPage, type SsoResultPageOptions } from './ssoResultPage';

const CALLBACK_PATH = '/sso-callback';
const IDLE_LIMIT_MS = 360_000;

/** The result that the identity provider sends back. */
export interface SsoCallback {
  code?: string;
  state?: string;
  error?: string;
  errorDescription?: string;
  /** Set when the result came through the local server, and not through the app's sign-in window or a link. */
  via?: 'loopback';
}

/** Returns false when the result doesn't belong to a pending sign-in attempt. */
type OnSsoCallback = (callback: SsoCallback) => boolean;

interface Listener {
  server: Server;
  onCallback: OnSsoCallback;
  options: SsoResultPageOptions;
  idleTimer: NodeJS.Timeout;
}

let listener: Listener | null = null;
const openResponses = new Set<ServerResponse>();

export function readCallback(query: URLSearchParams): SsoCallback {
  const read = (name: string) => query.get(name) || undefined;
  return {
    code: read('code'),
    state: read('state'),
    error: read('error'),
    errorDescription: read('error_description'),
  };
}

/**
 * Starts a local server, to which the identity provider redirects the browser after the sign-in. Returns the server's
 * address. Null when the server can't start.
 */
export async function startSsoLoopback(
  onCallback: OnSsoCallback,
  options: SsoResultPageOptions,
): Promise<string | null> {
  try {
    const server = listener?.server ?? (await openServer());
    if (listener?.server === server) clearTimeout(listener.idleTimer);
    else stopSsoLoopback();
    listener = { server, onCallback, options, idleTimer: setTimeout(closeIdle, IDLE_LIMIT_MS) };
    return `http://127.0.0.1:${(server.address() as AddressInfo).port}${CALLBACK_PATH}`;
  } catch (error) {
    logServerError(error);
    return null;
  }
}

async function openServer(): Promise<Server> {
  const server = createServer(guarded('[sso] loopback request', handleLoopbackRequest));
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  server.on('error', (error) => {
    logServerError(error);
    if (listener?.server === server) stopSsoLoopback();
  });
  hostLog.info(`[sso] loopback listener ready on 127.0.0.1:${(server.address() as AddressInfo).port}`);
  return server;
}

function logServerError(error: unknown): void {
  hostLog.error(`[sso] loopback listener error: ${error instanceof Error ? error.message : error}`);
}

function closeIdle(): void {
  hostLog.info('[sso] loopback listener idle — closing');
  stopSsoLoopback();
}

export function stopSsoLoopback(): void {
  if (!listener) return;
  const { server, idleTimer } = listener;
  listener = null;
  clearTimeout(idleTimer);
  server.close();
  // Waits until the result page has been sent. Then closes all connections, including those that the browser has opened
  // in advance.
  void Promise.allSettled([...openResponses].map((response) => once(response, 'close'))).then(() =>
    server.closeAllConnections(),
  );
}

function handleLoopbackRequest(request: IncomingMessage, response: ServerResponse): void {
  openResponses.add(response);
  response.once('close', () => openResponses.delete(response));
  const target = URL.parse(request.url ?? '', 'http://127.0.0.1');
  if (!target || target.pathname !== CALLBACK_PATH || !listener) {
    response.writeHead(target ? 404 : 400).end();
    return;
  }
  const { onCallback, options } = listener;
  const callback = readCallback(target.searchParams);
  const isComplete = Boolean(callback.code && callback.state);
  hostLog.info(
    `[sso] loopback callback received${callback.error ? ' with an error param' : ''} (${isComplete ? 'code+state present' : 'code/state missing'})`,
  );
  // Any web page can send a request to this local server, so the server keeps running until a request contains the
  // expected sign-in result.
  const isAwaited = onCallback({ ...callback, via: 'loopback' });
  if (isAwaited) stopSsoLoopback();
  const failed = !isAwaited || !isComplete || Boolean(callback.error);
  response
    .writeHead(200, {
      'Content-Type': 'text/html; charset=utf-8',
      'Cache-Control': 'no-store',
      'Referrer-Policy': 'no-referrer',
    })
    .end(renderSsoResultPage(failed, callback.errorDescription, options));
}
