/*
 * Accepts HTTPS requests on the loopback address and passes them to the handlers, unless an outage
 * or a planned response comes first. `handle` records the request, `resultOf` finds the result and
 * turns failures into replies, and `sendReply` gives back the status for the record. Requests,
 * upgrades and the methods that start and end an outage share `outage`. Control requests skip the
 * record, the plans and all outages except `refused`.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer, type Server } from 'node:https';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { TenantCertificate } from '../certificate/loadCertificate';
import { isControlRequest } from '../control/handleControlRequest';
import type { OutageKind, ReceivedRequest } from '../control/TenantControl';
import { PlannedResponses } from './PlannedResponses';
import { Reply } from './Reply';
import { Refusal } from './refuse';
import { sendReply } from './sendReply';

const KEPT_REQUESTS = 2000;

interface Handlers {
  respond(request: IncomingMessage): Promise<unknown>;
  connect(request: IncomingMessage, socket: Duplex, head: Buffer): void;
}

/**
 * Maintenance is sent with status 200, so a client can't recognise it by the status. Other kinds
 * must be numeric: '503' would give status 503. `refused` doesn't get this far, because `handle`
 * ends those requests.
 */
function outageReply(kind: OutageKind): Reply {
  if (kind === 'maintenance') {
    const text = '<!doctype html><title>Maintenance</title><h1>Temporarily Down for Maintenance</h1>';
    return new Reply(200, text, { 'content-type': 'text/html; charset=utf-8' });
  }
  return new Reply(Number(kind), `<html><body><h1>${kind}</h1></body></html>`, { 'content-type': 'text/html' });
}

/** The HTTPS server, which only this computer can reach. It also simulates outages. */
export class TenantServer {
  readonly planned = new PlannedResponses();
  readonly received: ReceivedRequest[] = [];
  private readonly server: Server;
  private outage: OutageKind | null = null;
  private recovery: NodeJS.Timeout | undefined;
  private port = 0;

  constructor(
    certificate: TenantCertificate,
    private readonly handlers: Handlers,
  ) {
    this.server = createServer({ key: certificate.key, cert: certificate.ca });
    this.server.on('request', (request, response) => this.handle(request, response));
    this.server.on('upgrade', (request, socket, head) => {
      if (this.outage) socket.destroy();
      else this.handlers.connect(request, socket, head);
    });
  }

  async listen(port: number): Promise<number> {
    await new Promise<void>((resolve, reject) => {
      this.server.once('error', reject);
      this.server.listen(port, '127.0.0.1', () => {
        // Removed after the start, so that `reject` doesn't swallow a later server error.
        this.server.off('error', reject);
        resolve();
      });
    });
    // With port 0, the system picks a free one. The real number is kept, so that `comeBack` opens
    // the same port again.
    this.port = (this.server.address() as AddressInfo).port;
    return this.port;
  }

  /** Stops the server. During a simulated outage, also cancels the timer that would start the server again. */
  async stop(): Promise<void> {
    clearTimeout(this.recovery);
    await this.close();
  }

  private async close(): Promise<void> {
    if (!this.server.listening) return;
    const closed = new Promise((resolve) => this.server.close(resolve));
    // Without this, `close` would wait for clients that keep their connections open.
    this.server.closeAllConnections();
    await closed;
  }

  async goDown(kind: OutageKind, seconds?: number): Promise<void> {
    // Ends an earlier outage first, so that its timer can't cut this one short.
    await this.comeBack();
    this.outage = kind;
    if (kind === 'refused') await this.close();
    // Without seconds, or with 0, no timer ends the outage.
    if (seconds) this.recovery = setTimeout(() => this.comeBack(), seconds * 1000);
  }

  async comeBack(): Promise<void> {
    clearTimeout(this.recovery);
    this.outage = null;
    if (!this.server.listening) await this.listen(this.port);
  }

  private async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // The client has connected just before the outage.
    if (this.outage === 'refused') {
      request.destroy();
      return;
    }
    // These requests are answered even during a simulated maintenance or error outage, and aren't
    // recorded.
    if (request.method === 'OPTIONS') {
      sendReply(request, response, new Reply(204));
      return;
    }
    const address = new URL(request.url ?? '/', 'https://localhost');
    const entry: ReceivedRequest = {
      method: request.method ?? 'GET',
      path: address.pathname,
      query: Object.fromEntries(address.searchParams),
      status: 0,
    };
    if (!isControlRequest(request)) {
      // Added before the reply, with status 0 until it is sent. Past 2000 entries, the oldest is
      // dropped.
      this.received.push(entry);
      if (this.received.length > KEPT_REQUESTS) this.received.shift();
    }
    entry.status = sendReply(request, response, await this.resultOf(request, entry));
  }

  private async resultOf(request: IncomingMessage, entry: ReceivedRequest): Promise<unknown> {
    try {
      if (!isControlRequest(request)) {
        if (this.outage) return outageReply(this.outage);
        const plan = this.planned.take(entry.method, entry.path);
        if (plan?.delayMs) await wait(plan.delayMs);
        if (plan?.isHeld) await this.planned.untilReleased();
        // A plan with only a delay or a hold falls through to the handler, so the real response
        // arrives late.
        if (plan && (plan.status || plan.body !== undefined)) {
          // The handler runs for its effects and its result is dropped. If it throws, the client
          // gets that error instead of the planned response.
          if (plan.isCarriedOut) await this.handlers.respond(request);
          return new Reply(plan.status ?? 200, plan.body, plan.headers);
        }
      }
      return await this.handlers.respond(request);
    } catch (failure) {
      entry.refusal = failure instanceof Error ? failure.message : String(failure);
      if (failure instanceof Refusal) return new Reply(failure.status, failure.body, failure.headers);
      console.error(`mock server: ${entry.method} ${entry.path} failed`, failure);
      return new Reply(500, { error: { code: 'server_error', message: 'Something went wrong on the server.' } });
    }
  }
}
