/*
 * Collects what is written to a request in memory and passes it to a `Network` function as a
 * single body once the writer ends the stream. The outcome returns through the same stream: a
 * `response` event with the status code and an empty body, or an error that destroys the stream.
 */
import type { ClientRequest } from 'node:http';
import { Readable, Writable } from 'node:stream';
import type { ClientRun } from './testDisk';

export type Network = (address: string, init: RequestInit) => Promise<Response>;

/** Returns the replacement for `hostNetwork.request`. */
export const requestOver =
  (network: Network, run: ClientRun) =>
  async (
    { href }: URL,
    { method, headers }: { method: string; headers: Record<string, string> },
  ): Promise<ClientRequest> => {
    const pieces: Buffer[] = [];
    const request = new Writable({
      write(piece: Buffer, _encoding, done) {
        pieces.push(piece);
        done();
      },
      final(done) {
        done();
        network(href, { method, headers, body: Buffer.concat(pieces) }).then(
          ({ status }) => {
            // An answer that arrives after the app is over or the request was destroyed is
            // dropped.
            if (run.isOver || request.destroyed) return;
            request.emit('response', Object.assign(Readable.from([]), { statusCode: status }));
          },
          (failure) => {
            if (!run.isOver) request.destroy(failure);
          },
        );
      },
      autoDestroy: false,
    });
    return request as unknown as ClientRequest;
  };
