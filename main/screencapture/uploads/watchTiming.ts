/*
 * Notes when each step of a Node request happens and reports the gaps between them. Call
 * `watchTiming` right after creating the request, because events that have already fired are not
 * seen. Steps that didn't take place are left out of the result.
 */
import type { ClientRequest } from 'node:http';
import type { Socket } from 'node:net';

/** Measures how long the steps of a request take. The returned function returns the milliseconds for each step. */
export function watchTiming(request: ClientRequest): (sizeBytes: number) => Record<string, number | boolean> {
  const marks: Partial<Record<'socket' | 'lookup' | 'connect' | 'secure' | 'sent' | 'response', number>> = {};
  const start = performance.now();
  let family = 0;
  const mark = (name: keyof typeof marks) => () => {
    marks[name] ??= performance.now();
  };
  request.once('socket', (socket: Socket) => {
    mark('socket')();
    socket.once('lookup', (_error, _address, ofFamily) => {
      family = Number(ofFamily) || 0;
      mark('lookup')();
    });
    // A reused connection doesn't fire these events again, so its sending time is measured from
    // the 'socket' event.
    socket.once('connect', mark('connect'));
    socket.once('secureConnect', mark('secure'));
  });
  request.once('finish', mark('sent'));
  request.once('response', mark('response'));

  return (sizeBytes) => {
    const { socket, lookup, connect, secure, sent, response } = marks;
    const spans = {
      queueMs: span(start, socket),
      dnsMs: span(socket, lookup),
      tcpMs: span(lookup, connect),
      tlsMs: span(connect, secure),
      sendMs: span(secure ?? connect ?? socket, sent),
      ttfbMs: span(sent, response),
    };
    // A length of 0 ms is kept, but gives no speed, as that would divide by zero. 600,000 bytes in
    // 300 ms give 2,000,000 bytes per second.
    return {
      totalMs: Math.round(performance.now() - start),
      reusedSocket: request.reusedSocket,
      ...(family && { family }),
      ...Object.fromEntries(Object.entries(spans).filter(([, length]) => length !== undefined)),
      bytes: sizeBytes,
      ...(spans.sendMs && { sendBytesPerSec: Math.round((sizeBytes * 1000) / spans.sendMs) }),
    } as Record<string, number | boolean>;
  };
}

const span = (from?: number, to?: number): number | undefined =>
  from === undefined || to === undefined ? undefined : Math.round(to - from);
