/*
 * Carries commands and events between the host and Chromium over one pair of pipes. A session
 * passes its command to the connection, which numbers it, keeps its promise in `waiting` and
 * writes it. Incoming bytes are cut into messages, and each one either settles the promise with
 * its number or is emitted as an event on its session. When a session or the pipe ends, the
 * commands still waiting are rejected with `DisconnectedError`.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';
import { throwLater } from '../throwLater';

type CommandName = keyof ProtocolMapping.Commands;
type Parameters<Name extends CommandName> = ProtocolMapping.Commands[Name]['paramsType'];
type Result<Name extends CommandName> = ProtocolMapping.Commands[Name]['returnType'];

/**
 * A command that has no answer yet. `method` is kept for error messages, and `sessionId`, which is
 * undefined for the browser's own commands, lets `endSession` find the commands of one session.
 */
interface Waiting {
  method: string;
  sessionId: string | undefined;
  resolve: (result: never) => void;
  reject: (error: Error) => void;
}

/** Thrown when a command can't run, because its page, the browser or the connection has ended. */
export class DisconnectedError extends Error {
  override name = 'DisconnectedError';
}

/** Sends commands to a page, a worker or the browser itself, and emits their events. */
export class DevToolsSession extends EventEmitter<ProtocolMapping.Events & { disconnected: [] }> {
  /**
   * The connection sets this to false when the session ends, and it never becomes true again.
   */
  isConnected = true;

  constructor(
    private readonly connection: DevToolsConnection,
    readonly id?: string,
  ) {
    super();
    // Turns off Node's warning about more than ten listeners for one event.
    this.setMaxListeners(0);
  }

  send<Name extends CommandName>(method: Name, ...parameters: Parameters<Name>): Promise<Result<Name>> {
    // Rejects instead of throwing, so that the `catch` in `tell` covers this case too.
    if (!this.isConnected) return Promise.reject(new DisconnectedError(`${method}: the page has gone.`));
    return this.connection.send(method, parameters[0], this.id) as Promise<Result<Name>>;
  }

  /** Sends a command and ignores errors, for example because the page has just closed. */
  tell<Name extends CommandName>(method: Name, ...parameters: Parameters<Name>): void {
    this.send(method, ...parameters).catch(() => {});
  }
}

/** Uses Chromium's DevTools protocol over two pipes. Each message is JSON that ends with a zero byte. */
export class DevToolsConnection {
  readonly browser = new DevToolsSession(this);
  private readonly sessions = new Map<string, DevToolsSession>();
  private readonly waiting = new Map<number, Waiting>();
  private lastId = 0;
  /**
   * The pieces of a message whose zero byte hasn't arrived. They are joined once at the end, so a
   * long message isn't copied again with each chunk.
   */
  private unfinished: Buffer[] = [];

  constructor(
    private readonly toBrowser: Writable,
    fromBrowser: Readable,
  ) {
    fromBrowser.on('data', (chunk: Buffer) => this.read(chunk));
    fromBrowser.on('close', () => this.disconnect());
    // Node throws an `error` event that has no listener. The end of the connection is handled by
    // `close`.
    fromBrowser.on('error', () => {});
    toBrowser.on('error', () => {});
  }

  /**
   * Gives the same object for the same id, so that listeners and events meet. Events for an id
   * that was never requested here are dropped.
   */
  session(id: string): DevToolsSession {
    let session = this.sessions.get(id);
    if (!session) {
      session = new DevToolsSession(this, id);
      this.sessions.set(id, session);
    }
    return session;
  }

  send(method: string, params: unknown, sessionId: string | undefined): Promise<unknown> {
    const id = ++this.lastId;
    return new Promise<never>((resolve, reject) => {
      // Stored before writing, so that the answer finds its entry.
      this.waiting.set(id, { method, sessionId, resolve, reject });
      this.toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  /**
   * A chunk can hold parts of messages or several at once. After `{"id":1` and then
   * `}\0{"id":2}\0`, the first piece waits in `unfinished`, and the second chunk completes message
   * 1 and contains message 2. Text is decoded only after joining, because a chunk can end inside a
   * character.
   */
  private read(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      const last = chunk.subarray(start, end);
      const message = this.unfinished.length > 0 ? Buffer.concat([...this.unfinished, last]) : last;
      this.unfinished = [];
      start = end + 1;
      try {
        this.receive(JSON.parse(message.toString('utf8')));
      } catch (error) {
        // If a message causes an error, the error is thrown later, so that the following messages are still handled.
        throwLater(error);
      }
    }
    if (start < chunk.length) this.unfinished.push(chunk.subarray(start));
  }

  private receive(message: {
    id?: number;
    method?: string;
    params?: { sessionId?: string };
    result?: unknown;
    error?: { message: string; data?: string };
    sessionId?: string;
  }): void {
    // Only answers have an `id`. One without a waiting command is ignored.
    if (message.id !== undefined) {
      const waiting = this.waiting.get(message.id);
      this.waiting.delete(message.id);
      if (message.error) {
        waiting?.reject(new Error(`${waiting.method}: ${message.error.message} ${message.error.data ?? ''}`.trim()));
      } else waiting?.resolve(message.result as never);
      return;
    }
    const session = message.sessionId ? this.sessions.get(message.sessionId) : this.browser;
    (session as EventEmitter | undefined)?.emit(message.method as string, message.params);
    // The event has already been emitted, so its listeners still found the session connected.
    if (message.method === 'Target.detachedFromTarget' && message.params?.sessionId) {
      this.endSession(message.params.sessionId);
    }
  }

  private endSession(id: string): void {
    const session = this.sessions.get(id);
    if (!session) return;
    this.sessions.delete(id);
    // Set before anyone is told, so that a command sent in response is rejected at once.
    session.isConnected = false;
    this.rejectWaiting((waiting) => waiting.sessionId === id);
    session.emit('disconnected');
  }

  private disconnect(): void {
    if (!this.browser.isConnected) return;
    this.browser.isConnected = false;
    // The keys are copied because `endSession` deletes them from the map. The browser's own
    // commands remain and are rejected next.
    for (const id of [...this.sessions.keys()]) this.endSession(id);
    this.rejectWaiting(() => true);
    this.browser.emit('disconnected');
  }

  private rejectWaiting(belongs: (waiting: Waiting) => boolean): void {
    for (const [id, waiting] of this.waiting) {
      if (!belongs(waiting)) continue;
      this.waiting.delete(id);
      waiting.reject(new DisconnectedError(`${waiting.method}: the page has gone.`));
    }
  }
}
