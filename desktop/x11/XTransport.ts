import { readSync, writeSync } from 'node:fs';
import type { XClient, XDisplay, XEvent } from 'x11';

/**
 * A function that sends a request through `client`. It must pass `done` to the request, because `done` receives the
 * response.
 */
export type Request<Result> = (
  client: XClient,
  done: (error: Error | null | undefined, response: Result) => true,
) => unknown;

/**
 * The X11 errors BadWindow and BadDrawable. They are not logged, because another program may close its window at any
 * time.
 */
const goneWindow = new Set([3, 9]);
const READ_BYTES = 65_536;
/** Milliseconds to wait for a response. After this time, the caller continues without it. */
const RESPONSE_TIMEOUT_MS = 250;
/** Milliseconds to wait for a response that is really needed, for example to register a shortcut. */
export const NEEDED_RESPONSE_TIMEOUT_MS = 3000;
const PAUSE_MS = 0.05;
const pause = new Int32Array(new SharedArrayBuffer(4));

/**
 * Sends requests to the X server. `ask` returns a promise, and `askNow` blocks the host until the response arrives.
 * After the connection is lost, the result is null.
 */
export class XTransport {
  isOpen = true;
  private readonly client: XClient;
  private readonly listeners = new Set<(event: XEvent) => void>();
  private readonly closeListeners = new Set<() => void>();
  private readonly pending = new Set<() => void>();
  private expects: ((event: XEvent) => boolean) | null = null;
  /** Data that is still to be sent, because the server is busy and the socket accepts no more. */
  private readonly unsent: Buffer[] = [];
  private sending: NodeJS.Timeout | undefined;

  constructor({ client }: XDisplay) {
    this.client = client;
    // Writes to the socket at once. Node.js would wait for the event loop, which is blocked during a synchronous
    // request.
    const write = (bytes: Buffer, _encoding: string, done: () => void) => {
      this.unsent.push(bytes);
      this.sendUnsent();
      done();
    };
    Object.assign(client.stream, { _write: write, _writev: null });
    // The `x11` package shares one table of atoms between all connections. Atoms are a server's numbers for names, so
    // each connection needs its own table.
    client.atoms = { ...client.atoms };
    client.on('event', (event) => {
      if (this.expects?.(event)) return;
      // Calls the listeners a little later, because the `x11` package is still reading from the socket. If a listener
      // sent a synchronous request now, both would read at the same time.
      queueMicrotask(() => this.announce(event));
    });
    client.on('end', () => {
      if (this.isOpen) console.error('X11: the server has closed the connection.');
      this.close();
    });
    // An `error` event without a listener would crash the host.
    client.on('error', (error) => this.onError(error));
  }

  private onError(error: Error & { error?: number }): void {
    // Errors from the X server have a number. Any other error means that the connection has failed.
    if (error.error === undefined) this.close();
    if (!goneWindow.has(error.error ?? 0)) console.error(`X11: ${error.message}`);
  }

  private sendUnsent(): void {
    clearTimeout(this.sending);
    try {
      for (let next = this.unsent[0]; next; next = this.unsent[0]) {
        const length = writeSync(this.client.stream._handle?.fd ?? -1, next);
        if (length < next.length) this.unsent[0] = next.subarray(length);
        else this.unsent.shift();
      }
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'EAGAIN') this.sending = setTimeout(() => this.sendUnsent(), 1);
      else this.close();
    }
  }

  private announce(event: XEvent): void {
    for (const listener of [...this.listeners]) {
      try {
        listener(event);
      } catch (error) {
        console.error('X11: a listener failed', error);
      }
    }
  }

  close(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.client.terminate();
    for (const giveUp of this.pending) giveUp();
    this.pending.clear();
    for (const listener of [...this.closeListeners]) listener();
  }

  /** Sends a request that has no response. False when it can't be sent. */
  tell(request: (client: XClient) => void): boolean {
    if (!this.isOpen) return false;
    try {
      request(this.client);
      return true;
    } catch (error) {
      console.error('X11: a request failed', error);
      return false;
    }
  }

  /** Sends a request as raw bytes, for requests that the `x11` package doesn't support. */
  send(request: Buffer): void {
    this.tell((client) => {
      client.seq_num++;
      client.pack_stream.put(request);
      client.pack_stream.submit();
    });
  }

  /** Sends a request and returns the response. Null after an error, for example when the window has closed. */
  ask<Result>(request: Request<Result>): Promise<Result | null> {
    return new Promise((resolve) => {
      const giveUp = () => resolve(null);
      this.pending.add(giveUp);
      const isSent = this.tell((client) =>
        request(client, (error, response) => {
          this.pending.delete(giveUp);
          resolve(error ? null : response);
          return true;
        }),
      );
      if (!isSent) giveUp();
    });
  }

  /**
   * Sends a request and waits synchronously for the response. This takes about 0.2 ms if the server runs on this
   * machine. Null after an error or a timeout.
   */
  askNow<Result>(request: Request<Result>, timeoutMs = RESPONSE_TIMEOUT_MS): Result | null {
    const result: { response: Result | null; isThere: boolean } = { response: null, isThere: false };
    const isSent = this.tell((client) =>
      request(client, (error, response) => {
        result.response = error ? null : response;
        result.isThere = true;
        return true;
      }),
    );
    if (isSent) this.readUntil(() => result.isThere, timeoutMs);
    return result.response;
  }

  /** Waits synchronously for a matching event. Other listeners don't receive this event. */
  eventNow(matches: (event: XEvent) => boolean, timeoutMs: number): XEvent | null {
    const result: { event: XEvent | null } = { event: null };
    this.expects = (event) => {
      if (result.event || !matches(event)) return false;
      result.event = event;
      return true;
    };
    this.readUntil(() => result.event !== null, timeoutMs);
    this.expects = null;
    return result.event;
  }

  /**
   * Reads from the socket and passes the data to the `x11` package. Works without the event loop, which is blocked
   * during a synchronous request.
   */
  private readUntil(isDone: () => boolean, timeoutMs: number): void {
    const giveUpAt = performance.now() + timeoutMs;
    let bytes = Buffer.allocUnsafe(READ_BYTES);
    while (this.isOpen && !isDone() && performance.now() < giveUpAt) {
      try {
        const length = readSync(this.client.stream._handle?.fd ?? -1, bytes, 0, READ_BYTES, null);
        if (length === 0) return;
        this.client.pack_stream.write(bytes.subarray(0, length));
        // Each piece of data is read into a new buffer, because the `x11` package may still keep a part of the previous
        // buffer.
        bytes = Buffer.allocUnsafe(READ_BYTES);
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code !== 'EAGAIN') return;
        if (this.unsent.length > 0) this.sendUnsent();
        Atomics.wait(pause, 0, 0, PAUSE_MS);
      }
    }
  }

  onEvent(listener: (event: XEvent) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  onClosed(listener: () => void): () => void {
    this.closeListeners.add(listener);
    return () => this.closeListeners.delete(listener);
  }
}
