import type { IncomingMessage } from 'node:http';
import { Reply } from '../http/Reply';

/** Returns the part of a file that the client has requested, or the whole file if the request contains no range. */
export function rangeReply(
  request: IncomingMessage,
  length: number,
  type: string,
  /** Returns the bytes from `start` to `end`, including the byte at `end`. */
  part: (start: number, end: number) => unknown,
): Reply {
  const headers = { 'content-type': type, 'accept-ranges': 'bytes', 'cache-control': 'private, max-age=3600' };
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.range ?? '') ?? [];
  if (from === undefined) return new Reply(200, part(0, length - 1), headers);
  const start = Number(from);
  const end = Math.min(to ? Number(to) : length - 1, length - 1);
  if (start > end) return new Reply(416, undefined, { 'content-range': `bytes */${length}` });
  return new Reply(206, part(start, end), { ...headers, 'content-range': `bytes ${start}-${end}/${length}` });
}
