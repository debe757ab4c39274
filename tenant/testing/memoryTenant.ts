import { EventEmitter } from 'node:events';
import type { IncomingMessage } from 'node:http';
import type { WebSocket } from 'ws';
import type { CompanySeed, RoomSeed } from '../CompanySeed';
import { CABLE_PROTOCOL, rejectClient, serveCable } from '../cable/CableService';
import { ownerOfCableToken } from '../cable/cableTokens';
import { Company } from '../company/Company';
import { endpoints } from '../endpoints';
import { handleRequest } from '../http/handleRequest';
import { Reply } from '../http/Reply';
import { Refusal } from '../http/refuse';
import { serve } from '../push/PushService';

export const MEMORY_HOST = 'memory.localhost:443';

const company: Omit<CompanySeed, 'rooms'> = {
  id: 1,
  name: 'Memory',
  subdomain: 'memory',
  industry: '',
  timeZone: 'UTC',
  theme: {},
  apps: { chat: true },
  signOnProviders: [],
  people: {
    ann: { name: 'Ann', email: 'ann@memory.example', title: '', password: 'x' },
    ben: { name: 'Ben', email: 'ben@memory.example', title: '' },
  },
};

interface MemoryTenantOptions {
  /** Rooms with the members `ann`, who uses the tested page, and `ben`. */
  rooms: RoomSeed[];
  /** Returns the delay in milliseconds for the next request, response or push message. */
  delayMs: () => number;
}

const contentOf = (body: unknown) => (Buffer.isBuffer(body) ? body : Buffer.from(String(body ?? '')));

const WebSocketState = { CONNECTING: 0, OPEN: 1, CLOSED: 3 };

/** Replaces the page's `WebSocket` with a connection inside this process. */
class PageSocket {
  readonly protocol = CABLE_PROTOCOL;
  /** One of the constants of `WebSocket`, such as `WebSocket.OPEN`. */
  readyState: number = WebSocketState.CONNECTING;
  onopen = () => {};
  onmessage = (_message: { data: string }) => {};
  onclose = (_event: object) => {};
  onerror = (_event: object) => {};
  /** The server's side of the connection. */
  private readonly far = new EventEmitter();
  private isOpen = true;
  private isDeaf = false;
  private lastArrival = 0;

  constructor(
    private readonly tenant: MemoryTenant,
    serveFarEnd: (client: WebSocket) => void,
  ) {
    const end = {
      send: (data: string) => this.arrive(() => this.isDeaf || this.onmessage({ data })),
      close: () => this.arrive(() => this.cut()),
      terminate: () => this.cut(),
    };
    this.arrive(() => {
      if (!tenant.isReachable) return this.cut();
      this.readyState = WebSocketState.OPEN;
      this.onopen();
      serveFarEnd(Object.assign(this.far, end) as unknown as WebSocket);
    });
  }

  send(data: string): void {
    this.arrive(() => this.far.emit('message', data));
  }

  close(): void {
    this.cut();
  }

  deafen(): void {
    this.isDeaf = true;
  }

  /** Simulates a lost network. */
  cut(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.readyState = WebSocketState.CLOSED;
    this.far.emit('close');
    setTimeout(() => this.onclose({ code: 1006, wasClean: false }), 0);
  }

  /** Delays messages, but delivers them in the order in which they were sent. */
  private arrive(run: () => void): void {
    this.lastArrival = Math.max(this.lastArrival, Date.now() + this.tenant.delayMs());
    setTimeout(() => this.isOpen && run(), this.lastArrival - Date.now());
  }
}

/**
 * A mock server for pages that run in the same process, without a network. With fake timers and a seeded `delayMs`, a
 * test runs identically each time.
 */
export class MemoryTenant {
  readonly company: Company;
  readonly delayMs: () => number;
  isReachable = true;
  private sockets: PageSocket[] = [];

  constructor({ rooms, delayMs }: MemoryTenantOptions) {
    let last = 0;
    // Each call returns a later time, so that the order of events is always clear.
    const now = () => {
      last = Math.max(Date.now(), last + 1);
      return last;
    };
    this.company = new Company({ ...company, rooms }, { host: MEMORY_HOST, secret: 'memory', now });
    this.delayMs = delayMs;
  }

  openSocket(): PageSocket {
    return this.keep(new PageSocket(this, (client) => serve(client, this.company.push)));
  }

  /** Opens the connection on which the server sends messages to a single user, for example AI answers. */
  openCable(address: string): PageSocket {
    const person = ownerOfCableToken(this.company, new URL(address).searchParams.get('cable_token'));
    return this.keep(
      new PageSocket(this, (client) => (person ? serveCable(client, this.company, person) : rejectClient(client))),
    );
  }

  private keep(socket: PageSocket): PageSocket {
    this.sockets.push(socket);
    return socket;
  }

  dropPushConnections(): void {
    for (const socket of this.sockets.splice(0)) socket.cut();
  }

  /** Simulates a dead connection: the page's connections seem to be open, but no more messages arrive. */
  deafenPushConnections(): void {
    for (const socket of this.sockets) socket.deafen();
  }

  /** Replaces the page's `fetch`. The mock server responds in the same process, without a network. */
  async fetch(address: string | URL | Request, { method = 'GET', headers, body }: RequestInit = {}): Promise<Response> {
    await this.wait();
    const result = await this.respond(String(address), method, new Headers(headers), contentOf(body));
    return this.deliver(result);
  }

  /** Replaces the page's `fetch`. Returns an error, as a busy server does. */
  async refuse(status: number): Promise<Response> {
    await this.wait();
    const headers: Record<string, string> = status === 429 ? { 'retry-after': '3' } : {};
    return this.deliver(new Reply(status, { error: { code: 'busy', message: 'Too busy' } }, headers));
  }

  private async deliver({ status, body: value, headers: given }: Reply): Promise<Response> {
    await this.wait();
    const text = typeof value === 'string' ? value : JSON.stringify(value ?? null);
    const isOk = status >= 200 && status < 300;
    const content = { text: async () => text, json: async () => JSON.parse(text) };
    return { ok: isOk, status, headers: new Headers(given), ...content } as Response;
  }

  /** Waits for the simulated delay. Fails if the connection was lost during the delay. */
  private async wait(): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve, this.delayMs()));
    if (!this.isReachable) throw new TypeError('Failed to fetch');
  }

  private async respond(address: string, method: string, headers: Headers, body: Buffer): Promise<Reply> {
    const { pathname, search, host } = new URL(address);
    async function* content() {
      if (body.length > 0) yield body;
    }
    const request = { method, url: pathname + search, headers: { ...Object.fromEntries(headers), host } };
    try {
      const found = { ...request, [Symbol.asyncIterator]: content } as unknown as IncomingMessage;
      const result = await handleRequest(endpoints, [this.company], found);
      return result instanceof Reply ? result : new Reply(result === undefined ? 204 : 200, result);
    } catch (failure) {
      if (failure instanceof Refusal) return new Reply(failure.status, failure.body, failure.headers);
      throw failure;
    }
  }
}
