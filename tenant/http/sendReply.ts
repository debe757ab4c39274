import { createReadStream } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { EventStream, FilePart, Reply } from './Reply';

/**
 * Headers that let the client's pages read the response. Their requests are cross-origin, because these pages are
 * loaded from files.
 */
function crossOriginHeaders(request: IncomingMessage): Record<string, string> {
  const origin = request.headers.origin;
  if (!origin) return {};
  return {
    'access-control-allow-origin': origin,
    'access-control-allow-credentials': 'true',
    'access-control-allow-private-network': 'true',
    'access-control-allow-methods': 'GET, POST, PUT, PATCH, DELETE',
    'access-control-allow-headers': request.headers['access-control-request-headers'] ?? '*',
    'access-control-expose-headers': 'retry-after, x-refused-by, content-length, content-range',
    'access-control-max-age': '600',
    vary: 'origin',
  };
}

function encode(reply: Reply): { bytes: Buffer | null; type: string } {
  const { body } = reply;
  if (body === undefined) return { bytes: null, type: '' };
  if (Buffer.isBuffer(body)) return { bytes: body, type: 'application/octet-stream' };
  if (typeof body === 'string') return { bytes: Buffer.from(body), type: 'text/plain; charset=utf-8' };
  return { bytes: Buffer.from(JSON.stringify(body)), type: 'application/json; charset=utf-8' };
}

/**
 * Sends the result of an endpoint, and returns the HTTP status. A `Reply` contains its own status. For any other
 * result, the status is 200, and without a result 204.
 */
export function sendReply(request: IncomingMessage, response: ServerResponse, result: unknown): number {
  const reply = result instanceof Reply ? result : new Reply(result === undefined ? 204 : 200, result);
  const { body } = reply;
  if (body instanceof FilePart) {
    response.writeHead(reply.status, {
      ...crossOriginHeaders(request),
      'content-length': body.length,
      ...reply.headers,
    });
    // Stops reading the file when the client disconnects.
    const file = createReadStream(body.path, { start: body.start, end: body.end });
    response.once('close', () => file.destroy());
    file.once('error', () => response.destroy());
    file.pipe(response);
    return reply.status;
  }
  if (body instanceof EventStream) {
    response.writeHead(reply.status, { ...crossOriginHeaders(request), ...reply.headers });
    const pieces = Readable.from(body.pieces);
    // Stops generating the text when the client disconnects.
    response.once('close', () => pieces.destroy());
    pieces.once('error', () => response.destroy());
    pieces.pipe(response);
    return reply.status;
  }
  const { bytes, type } = encode(reply);
  response.writeHead(reply.status, {
    ...crossOriginHeaders(request),
    ...(bytes ? { 'content-type': type, 'content-length': bytes.length } : {}),
    ...reply.headers,
  });
  response.end(bytes ?? undefined);
  return reply.status;
}
