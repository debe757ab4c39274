import { readSync, writeSync } from 'node:fs';
import type { XClient, XDisplay, XEvent } from 'x11';

/** Gives `done` to the request; the answer comes through it. */
export type Request<Answer> = (
  client: XClient,
  done: (error: Error | null | undefined, answer: Answer) => true,
) => unknown;

/** Windows of other programs come and go while we ask about them. */
const goneWindow = new Set([3, 9]);
const READ_BYTES = 65_536;
/** A server that is this late is busy with somebody else; the caller goes on with what it knows. */
const ANSWER_MS = 250;
/** For answers without which something would be wrong for good: a window's frame, a shortcut. */
export const NEEDED_ANSWER_MS = 3000;
const PAUSE_MS = 0.05;
const pause = new Int32Array(new SharedArrayBuffer(4));

/**
 * Requests, answers and events. Answers come as promises or, for calls that must answer at once, here and now. After
 * the server is lost every question is answered with null and everything told goes nowhere.
 */
export class XLink {
  isOpen = true;
  private readonly client: XClient;
  private readonly listeners = new Set<(event: XEvent) => void>();
  private readonly closeListeners = new Set<() => void>();
  private readonly unanswered = new Set<() => void>();
  private expects: ((event: XEvent) => boolean) | null = null;
  /** Requests that a busy server's socket has no room for yet. */
  private readonly unsent: Buffer[] = [];
  private sending: NodeJS.Timeout | undefined;

  constructor({ client }: XDisplay) {
    this.client = client;
    // Node itself would hold the bytes until the event loop turns, which can't happen while a call waits for its
    // answer.
    const write = (bytes: Buffer, _encoding: string, done: () => void) => {
      this.unsent.push(bytes);
      this.sendUnsent();
      done();
    };
    Object.assign(client.stream, { _write: write, _writev: null });
    // The package has one table for all connections, though each server numbers atoms its own way.
    client.atoms = { ...client.atoms };
    client.on('event', (event) => {
      if (this.expects?.(event)) return;
      // Never from within the package's own reading: a listener may ask for something here and now.
      queueMicrotask(() => this.announce(event));
    });
    client.on('end', () => {
      if (this.isOpen) console.error('X11: the server has closed the connection.');
      this.close();
    });
    // Without a listener an error would end the host.
    client.on('error', (error) => this.onError(error));
  }

  private onError(error: Error & { error?: number }): void {
    // The server numbers its refusals; anything else is the connection itself.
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
    for (const giveUp of this.unanswered) giveUp();
    this.unanswered.clear();
    for (const listener of [...this.closeListeners]) listener();
  }

  /** Sends what needs no answer; false when it can't be sent. */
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

  /** Sends a request that the package lacks, as the protocol writes it. */
  send(request: Buffer): void {
    this.tell((client) => {
      client.seq_num++;
      client.pack_stream.put(request);
      client.pack_stream.submit();
    });
  }

  /** The answer of a request; null when the server refuses it, as it does for a window that has gone. */
  ask<Answer>(request: Request<Answer>): Promise<Answer | null> {
    return new Promise((resolve) => {
      const giveUp = () => resolve(null);
      this.unanswered.add(giveUp);
      const isSent = this.tell((client) =>
        request(client, (error, answer) => {
          this.unanswered.delete(giveUp);
          resolve(error ? null : answer);
          return true;
        }),
      );
      if (!isSent) giveUp();
    });
  }

  /** The answer at once: a fifth of a millisecond where the server runs on this machine. */
  askNow<Answer>(request: Request<Answer>, timeoutMs = ANSWER_MS): Answer | null {
    const result: { answer: Answer | null; isThere: boolean } = { answer: null, isThere: false };
    const isSent = this.tell((client) =>
      request(client, (error, answer) => {
        result.answer = error ? null : answer;
        result.isThere = true;
        return true;
      }),
    );
    if (isSent) this.readUntil(() => result.isThere, timeoutMs);
    return result.answer;
  }

  /** Waits here and now for an event, which nobody else is told of. */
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

  /** Feeds the package what the server sends, without the event loop, which can't turn during a call. */
  private readUntil(isDone: () => boolean, timeoutMs: number): void {
    const giveUpAt = performance.now() + timeoutMs;
    let bytes = Buffer.allocUnsafe(READ_BYTES);
    while (this.isOpen && !isDone() && performance.now() < giveUpAt) {
      try {
        const length = readSync(this.client.stream._handle?.fd ?? -1, bytes, 0, READ_BYTES, null);
        if (length === 0) return;
        this.client.pack_stream.write(bytes.subarray(0, length));
        // The package keeps what it can't use yet.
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
