/*
 * Runs an HTTP server on the loopback address that imitates the upload side of a drive service. A
 * request is recorded first, then it may meet a planned fault, wait at a gate or go to a handler
 * set by the test. The rest reaches `upload`, which keeps sessions and their parts in memory until
 * `complete` turns them into an entry of `files`. Tests must await `start` before they use
 * `origin` or `session`, because the port isn't known earlier.
 */
import { createHash, type Hash } from 'node:crypto';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { DriveSession } from '../../common/driveHostRecords';

/**
 * `parts` is keyed by part number, so a part that is sent again replaces the earlier one. `result`
 * is set on completion.
 */
interface Session {
  token: string;
  fileName: string;
  size: number;
  context: Record<string, string>;
  purpose: string;
  status: string;
  parts: Map<number, Buffer>;
  result?: object;
}

/**
 * 'cut' drops the connection before the request has any effect. 'cut after' drops it once an
 * upload request has taken effect, so the client can't know that it succeeded. An object is sent
 * as the response, and the request has no effect.
 */
export type Fault = 'cut' | 'cut after' | { status: number; headers?: Record<string, string>; body?: object | string };

/**
 * Hashing the parts one after another gives the same digest as hashing the whole file.
 */
const digestOf = (parts: Buffer[]) => parts.reduce((hash: Hash, part) => hash.update(part), createHash('sha256'));

/** A small drive server for tests. It keeps its files in memory, and tests can make its responses fail. */
export class TestDriveServer {
  partSize = 1000;
  /** Number of responses that say that the server is still assembling the file. */
  composing = 0;
  readonly sessions = new Map<string, Session>();
  /** Files whose upload is complete. */
  readonly files: { name: string; sha256: string; context: Record<string, string>; purpose: string }[] = [];
  /** Method and path of every request. Upload tokens are replaced by "*". */
  readonly asked: string[] = [];
  readonly headers: IncomingMessage['headers'][] = [];
  /** Responses to all requests other than uploads, keyed by method and path. */
  readonly handlers = new Map<string, (request: IncomingMessage, response: ServerResponse) => void>();
  private readonly faults: { test: RegExp; fault: Fault }[] = [];
  private readonly gates = new Map<string, Promise<void>>();
  private server: Server | null = null;
  private made = 0;
  origin = '';

  async start(): Promise<void> {
    this.server = createServer((request, response) => void this.handle(request, response));
    // Port 0 lets the system pick a free port, so several servers can run side by side.
    await new Promise<void>((resolve) => this.server?.listen(0, '127.0.0.1', resolve));
    this.origin = `http://127.0.0.1:${(this.server.address() as AddressInfo).port}`;
  }

  stop(): void {
    // Ends held requests too, which `close` would otherwise wait for.
    this.server?.closeAllConnections();
    this.server?.close();
  }

  session = (more: Partial<DriveSession> = {}): DriveSession => ({
    origin: this.origin,
    accountId: '7',
    sessionId: 'token-1',
    canWrite: true,
    canEdit: true,
    maxBytes: 1_000_000,
    ...more,
  });

  /** Makes the next requests that match `test` fail, one for each of the `faults`. */
  fail(test: RegExp, ...faults: Fault[]): void {
    // Each entry is used up by one request: `fail(/complete/, 'cut', 'cut after')` affects the
    // next two matching requests, in this order.
    this.faults.push(...faults.map((fault) => ({ test, fault })));
  }

  /** Delays requests whose method and path begin with `start`, until the returned function is called. */
  hold(start: string): () => void {
    let open = () => {};
    this.gates.set(start, new Promise((resolve) => (open = resolve)));
    return () => {
      this.gates.delete(start);
      open();
    };
  }

  private async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const path = request.url ?? '';
    const name = `${request.method} ${path.replace(/(sessions\/)\w+/, '$1*').replace('/api/v1/', '')}`;
    this.asked.push(name);
    this.headers.push(request.headers);
    const body: Buffer[] = [];
    const at = this.faults.findIndex(({ test }) => test.test(name));
    const [{ fault } = { fault: null }] = at < 0 ? [] : this.faults.splice(at, 1);
    if (fault === 'cut') return void request.socket.destroy();
    try {
      for await (const part of request) body.push(part);
    } catch {
      // Reading throws when the client breaks off its request, and then nobody waits for a
      // response.
      return;
    }
    // The request is already in `asked` by now, so a test can see that it has arrived while it is
    // held.
    for (const [start, gate] of this.gates) if (name.startsWith(start)) await gate;
    const send = (status: number, value: object | string, headers = {}) =>
      response.writeHead(status, headers).end(typeof value === 'string' ? value : JSON.stringify(value));
    if (fault && typeof fault === 'object') return void send(fault.status, fault.body ?? {}, fault.headers);
    const other = this.handlers.get(name);
    if (other) return other(request, response);
    const [status, value] = this.upload(request.method ?? '', path, Buffer.concat(body));
    if (fault === 'cut after') return void request.socket.destroy();
    send(status, value);
  }

  private upload(method: string, path: string, body: Buffer): [status: number, response: object] {
    // `sessions/t1/parts/2` gives the token `t1`, the action `parts` and the number `2`. Without a
    // token, the request opens a new session.
    const [, token = '', action, number] = /sessions\/?(\w*)\/?(\w*)\/?(\d*)/.exec(path) ?? [];
    if (!token) {
      const { filename, byte_size, context, purpose } = JSON.parse(body.toString());
      const session: Session = {
        token: `t${++this.made}`,
        fileName: filename,
        size: byte_size,
        context,
        purpose,
        status: 'open',
        parts: new Map(),
      };
      this.sessions.set(session.token, session);
      return [201, this.recordOf(session)];
    }
    const session = this.sessions.get(token);
    if (!session) return [404, { error: { code: 'not_found', message: 'Upload not found' } }];
    if (method === 'DELETE') this.sessions.delete(token);
    else if (action === 'parts') session.parts.set(Number(number), body);
    else if (action === 'complete') this.complete(session);
    else if (session.status === 'composing' && --this.composing <= 0) session.status = 'completed';
    return [200, method === 'DELETE' || action === 'parts' ? {} : this.recordOf(session)];
  }

  private complete(session: Session): void {
    // Parts may arrive in any order and a Map keeps the order of insertion, so they are sorted by
    // number before hashing.
    const parts = [...session.parts].sort(([one], [other]) => one - other).map(([, part]) => part);
    const sha256 = digestOf(parts).digest('hex');
    this.files.push({ name: session.fileName, sha256, context: session.context, purpose: session.purpose });
    // With `composing` at 2, this response and the next status request say 'composing', and the
    // one after says 'completed', because `upload` counts down before it compares.
    session.status = this.composing > 0 ? 'composing' : 'completed';
    // The ids follow from the number of files: the first gets item 1 and version 91.
    session.result = { drive_item_id: this.files.length, same_name: null, version_id: 90 + this.files.length };
  }

  private recordOf({ token, status, size, parts, result }: Session) {
    // A last part that isn't full counts as well: 2500 bytes in parts of 1000 make 3.
    const counts = { part_size: this.partSize, parts_count: Math.ceil(size / this.partSize) };
    return { upload_session: { token, status, ...counts, uploaded_parts: [...parts.keys()], result } };
  }
}
