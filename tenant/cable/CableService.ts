/*
 * Upgrades HTTP requests to WebSockets and speaks a JSON protocol of commands and subscriptions
 * over them. A connection gets its company from the host and its person from the token in the
 * query. If either is missing, the client is told to disconnect and is closed. Otherwise the
 * connection keeps its own map of subscriptions: subscribing fills it, messages are routed through
 * it, and closing the connection empties it. Channels reply through a callback that adds the
 * identifier of their subscription.
 */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { z } from 'zod';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { type CableSubscription, cableChannels } from './cableChannels';
import { ownerOfCableToken } from './cableTokens';

export const CABLE_PATH = '/cable';
export const CABLE_PROTOCOL = 'actioncable-v1-json';
/** Milliseconds between two pings. Clients close a connection after six seconds without a message. */
const PING_MS = 3000;

const commandSchema = z.object({
  command: z.enum(['subscribe', 'unsubscribe', 'message']),
  identifier: z.string(),
  data: z.string().optional(),
});
const parametersSchema = z.looseObject({ channel: z.string() });
const actionSchema = z.looseObject({ action: z.string() });

/** WebSocket connections for the assistant's answers and voice sessions. */
export class CableService {
  private readonly sockets = new WebSocketServer({ noServer: true, handleProtocols: () => CABLE_PROTOCOL });

  constructor(private readonly companies: () => Company[]) {}

  handles(request: IncomingMessage): boolean {
    return request.url?.split('?')[0] === CABLE_PATH;
  }

  connect(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const token = new URL(request.url ?? '/', 'https://localhost').searchParams.get('cable_token');
    // The first label of the host selects the company: "acme.localhost:3000" gives "acme".
    const label = request.headers.host?.split('.')[0] ?? '';
    const company = this.companies().find((each) => each.hasSubdomain(label));
    const person = company && ownerOfCableToken(company, token);
    // The upgrade is completed even when no person was found, because the disconnect message needs
    // an open WebSocket.
    this.sockets.handleUpgrade(request, socket, head, (client) => {
      if (company && person) serveCable(client, company, person);
      else rejectClient(client);
    });
  }

  /** Closes every connection without a close message, like a network failure. */
  dropAll(): void {
    for (const client of this.sockets.clients) client.terminate();
  }
}

/** Rejects a client with an invalid or expired token. */
export function rejectClient(client: WebSocket): void {
  client.send(JSON.stringify({ type: 'disconnect', reason: 'unauthorized', reconnect: false }));
  client.close();
}

export function serveCable(client: WebSocket, company: Company, person: Person): void {
  // Keyed by the identifier exactly as the client sent it, so the same parameters in another order
  // are a separate subscription.
  const visits = new Map<string, CableSubscription>();
  const send = (message: Record<string, unknown>) => client.send(JSON.stringify(message));

  function subscribe(identifier: string): void {
    if (visits.has(identifier)) return;
    const parameters = parametersSchema.parse(JSON.parse(identifier));
    // Without the check for an own property, a name such as "constructor" would find a function
    // that the object inherits.
    const channel = Object.hasOwn(cableChannels, parameters.channel) ? cableChannels[parameters.channel] : undefined;
    const visit = channel?.({ company, person, tell: (message) => send({ identifier, message }) }, parameters);
    if (!visit) {
      send({ identifier, type: 'reject_subscription' });
      return;
    }
    // The subscription is stored and confirmed before it begins, so that anything it sends from
    // there reaches the client after the confirmation.
    visits.set(identifier, visit);
    send({ identifier, type: 'confirm_subscription' });
    visit.begin?.();
  }

  // Does nothing for an unknown identifier, so a client can unsubscribe twice.
  function leave(identifier: string): void {
    visits.get(identifier)?.leave();
    visits.delete(identifier);
  }

  send({ type: 'welcome' });
  const pings = setInterval(() => send({ type: 'ping', message: Math.floor(Date.now() / 1000) }), PING_MS);
  client.on('error', () => client.terminate());
  client.on('close', () => {
    clearInterval(pings);
    // The keys are copied first because leaving deletes from the map during the loop.
    for (const identifier of [...visits.keys()]) leave(identifier);
  });
  client.on('message', (raw) => {
    try {
      const { command, identifier, data } = commandSchema.parse(JSON.parse(String(raw)));
      if (command === 'subscribe') subscribe(identifier);
      else if (command === 'unsubscribe') leave(identifier);
      else {
        // The data is JSON inside a JSON string. A message without data becomes "{}", which has no
        // action, so parsing throws and the failure is logged below.
        const { action, ...rest } = actionSchema.parse(JSON.parse(data ?? '{}'));
        visits.get(identifier)?.perform?.(action, rest);
      }
    } catch (failure) {
      // As in the real service, an invalid message is only logged, and the connection stays open.
      console.error('mock server: cable', failure);
    }
  });
}
