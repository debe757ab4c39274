import type http from 'node:http';
import { clamp } from '../../../common/clamp';
import type { DriveSession } from '../../../common/driveHostRecords';
import { HOUR_MS } from '../../../common/durations';
import { isRecord } from '../../../common/isRecord';
import { hostTranslator } from '../../hostTranslator';
import { hostNetwork } from '../../network/hostNetwork';
import { normalizeDriveOrigin } from './driveOrigin';
import { cancelled, interrupted, NativeDriveError } from './NativeDriveError';

export type DriveMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';

export interface Chunk {
  bytes: Buffer;
  /** Must be called when the bytes have been sent, so that their buffer can be reused. */
  release: () => void;
}

/** The body of a request. Its data is read while it is being sent. */
export interface StreamedBody {
  size: number;
  next: () => Promise<Chunk>;
  /** Called after each chunk with the number of bytes sent so far. */
  progress: (sent: number) => void;
}

const API = '/api/v1/';
const LONGEST_SILENCE_MS = 180_000;
const LARGEST_RESPONSE = 4 * 1024 ** 2;

interface DriveResponse {
  status: number;
  retryAfter: string | undefined;
  text: string;
}

function addressOf(session: DriveSession, path: string): URL {
  const origin = normalizeDriveOrigin(session.origin);
  const address = URL.parse(path, origin);
  if (address?.origin !== origin || !address.pathname.startsWith(API))
    throw new NativeDriveError('Invalid Drive endpoint.', { code: 'invalid_endpoint' });
  return address;
}

const isStreamed = (body: object | undefined): body is StreamedBody => body !== undefined && 'next' in body;

function headersOf(session: DriveSession, body: StreamedBody | string | undefined): http.OutgoingHttpHeaders {
  const length = typeof body === 'object' ? body.size : body && Buffer.byteLength(body);
  return {
    Authorization: `Bearer ${session.sessionId}`,
    'Content-Type': typeof body === 'object' ? 'application/octet-stream' : 'application/json',
    'X-Client-Platform': 'desktop',
    'X-Desktop-Client': 'Dadizi',
    ...(length === undefined ? {} : { 'Content-Length': length }),
  };
}

function readResponse(response: http.IncomingMessage): Promise<DriveResponse> {
  return new Promise((resolve, reject) => {
    const parts: Buffer[] = [];
    let length = 0;
    response.on('data', (part: Buffer) => {
      parts.push(part);
      length += part.length;
      if (length > LARGEST_RESPONSE) reject(new NativeDriveError('Drive response was too large.', { status: 502 }));
    });
    response.on('error', () => reject(interrupted()));
    response.on('end', () =>
      resolve({
        status: response.statusCode ?? 0,
        retryAfter: response.headers['retry-after'],
        text: Buffer.concat(parts).toString('utf8'),
      }),
    );
  });
}

async function sendChunks(request: http.ClientRequest, { size, next, progress }: StreamedBody): Promise<void> {
  let sent = 0;
  for (let given = 0; given < size; ) {
    const { bytes, release } = await next();
    if (request.destroyed) return;
    given += bytes.length;
    request.write(bytes, (error) => {
      release();
      if (error) return;
      sent += bytes.length;
      progress(sent);
    });
  }
}

/**
 * Sends the request and reads the response. The server can refuse a file before all of it was sent, and then closes the
 * connection. In that case, the server's response counts and not the connection error.
 */
async function exchange(
  address: URL,
  options: http.RequestOptions,
  send: (request: http.ClientRequest) => Promise<void>,
): Promise<DriveResponse> {
  const request = await hostNetwork.request(address, { ...options, timeout: LONGEST_SILENCE_MS });
  try {
    return await new Promise((resolve, reject) => {
      let hasResponse = false;
      const fail = (error: unknown) => {
        if (!hasResponse) reject(error);
      };
      request.on('response', (response) => {
        hasResponse = true;
        readResponse(response).then(resolve, reject);
      });
      request.on('timeout', () => request.destroy());
      request.on('error', fail);
      request.on('close', () => fail(interrupted()));
      send(request).then(
        () => request.end(),
        // Only file errors are handled here, because the `error` listener handles connection errors.
        (error) => {
          if (error instanceof NativeDriveError) reject(error);
        },
      );
    });
  } catch (error) {
    request.destroy();
    throw error;
  } finally {
    if (!request.writableFinished) request.destroy();
  }
}

/**
 * Returns how long the server asks to wait. The header contains seconds or a date. With a wrong clock, a date could be
 * years away, so the result is limited to an hour.
 */
function retryAfterMsOf(text: string | undefined): number {
  const seconds = Number(text);
  const wait = seconds > 0 ? seconds * 1000 : Date.parse(text ?? '') - Date.now();
  return clamp(wait, 0, HOUR_MS) || 0;
}

function refusalOf(body: unknown, { status, retryAfter }: DriveResponse): NativeDriveError {
  const { error, code } = (isRecord(body) && !Array.isArray(body) ? body : {}) as { error?: unknown; code?: unknown };
  const reason: Record<string, unknown> = isRecord(error) ? error : {};
  const message = [error, reason.message].find((text) => typeof text === 'string');
  const named = [reason.code, code].find((text) => typeof text === 'string');
  return new NativeDriveError((message as string | undefined) ?? hostTranslator.__('drive_host_refused'), {
    status,
    code: (named as string | undefined) ?? 'refused',
    retryAfterMs: retryAfterMsOf(retryAfter),
  });
}

function read(response: DriveResponse): unknown {
  const { status, text } = response;
  let body: unknown = {};
  try {
    if (text) body = JSON.parse(text);
  } catch {
    throw new NativeDriveError('Drive returned an unexpected response.', { status });
  }
  if (status >= 200 && status <= 299) return body;
  throw refusalOf(body, response);
}

/** Sends a request to the tenant's server with the user's session. Rejects with a `NativeDriveError`. */
export async function nativeDriveRequest(
  session: DriveSession,
  path: string,
  method: DriveMethod,
  body?: StreamedBody | Record<string, unknown>,
  signal?: AbortSignal,
): Promise<unknown> {
  if (method !== 'GET' && !session.canWrite) {
    const message = hostTranslator.__('drive_host_no_change');
    throw new NativeDriveError(message, { status: 403, code: 'forbidden' });
  }
  const address = addressOf(session, path);
  if (signal?.aborted) throw cancelled();
  const content = isStreamed(body) ? body : body && JSON.stringify(body);
  try {
    const options = { method, headers: headersOf(session, content), signal };
    const response = await exchange(address, options, async (request) => {
      if (typeof content === 'object') await sendChunks(request, content);
      else if (content) request.write(content);
    });
    return read(response);
  } catch (error) {
    if (signal?.aborted) throw cancelled();
    throw error instanceof NativeDriveError ? error : interrupted();
  }
}
