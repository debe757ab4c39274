/*
 * Accepts WebSocket upgrades and speaks the Pusher protocol for the application whose key is in
 * the address. `serve` ties a socket to a connection in `PushChannels`, whose events go back out
 * through `send`. Each incoming message is checked against a schema and handed to `receive`, which
 * answers pings, changes subscriptions or relays client events. Errors thrown on the way are
 * reported to the client and leave the connection open.
 */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { z } from 'zod';
import { type PushChannels, SubscriptionError } from './PushChannels';
import { makeConnection, type PushConnection, type PushMember, type PushMessage } from './PushConnection';

const PROTOCOL = '7';
const ACTIVITY_TIMEOUT_SECONDS = 120;
const CLIENT_EVENTS_PER_SECOND = 10;

/**
 * Zod drops keys that aren't listed, so a `user_id` that a client adds to its message isn't
 * relayed.
 */
const incomingSchema = z.object({ event: z.string(), channel: z.string().optional(), data: z.unknown() });
const subscribeSchema = z.object({
  channel: z.string(),
  auth: z.string().optional(),
  channel_data: z.string().optional(),
});
/**
 * Ids become strings, so that 5 and '5' are the same member.
 */
const memberSchema = z.object({
  user_id: z.union([z.string(), z.number()]).transform(String),
  user_info: z.record(z.string(), z.unknown()).default({}),
});

const needsAuth = (channel: string) => /^(private|presence)-/.test(channel);

/** The push service. Clients connect to `/app/<key>` with protocol version 7. */
export class PushService {
  private readonly sockets = new WebSocketServer({ noServer: true });

  constructor(private readonly applications: () => PushChannels[]) {}

  connect(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const address = new URL(request.url ?? '/', 'https://localhost');
    // Accepts exactly one segment after `/app/`: `/app/abc` gives `abc`, while `/app/` and
    // `/app/abc/x` get a 404.
    const key = /^\/app\/([^/]+)$/.exec(address.pathname)?.[1];
    if (!key) {
      // An upgrade request comes with a bare socket and no response object, so the HTTP reply is
      // written by hand.
      socket.end('HTTP/1.1 404 Not Found\r\nconnection: close\r\n\r\n');
      return;
    }
    // The handshake is completed even for clients that are then refused, because the error codes
    // travel over the WebSocket.
    this.sockets.handleUpgrade(request, socket, head, (client) => {
      const channels = this.applications().find((each) => each.key === key);
      if (!channels) refuseSocket(client, 4001, `App key ${key} not in this cluster.`);
      else if (address.searchParams.get('protocol') !== PROTOCOL) refuseSocket(client, 4007, 'Unsupported protocol.');
      else serve(client, channels);
    });
  }

  /** Closes every connection without a close message, like a network failure. */
  dropAll(): void {
    // `terminate` still triggers the `close` event, so each connection is removed from its
    // channels.
    for (const client of this.sockets.clients) client.terminate();
  }
}

/** The push protocol requires `data` to be a JSON string, except in events that one client sends to others. */
function send(client: WebSocket, message: PushMessage): void {
  const isFromMember = message.event.startsWith('client-');
  client.send(JSON.stringify(isFromMember ? message : { ...message, data: JSON.stringify(message.data ?? {}) }));
}

function sendError(client: WebSocket, code: number, message: string): void {
  client.send(JSON.stringify({ event: 'pusher:error', data: { code, message } }));
}

function refuseSocket(client: WebSocket, code: number, message: string): void {
  sendError(client, code, message);
  client.close(code, message);
}

export function serve(client: WebSocket, channels: PushChannels): void {
  const connection = makeConnection((message) => send(client, message));
  channels.open(connection);
  client.on('close', () => channels.close(connection));
  // Without a listener, Node would throw the `error` event as an uncaught exception. Terminating
  // leads to `close`, which cleans up.
  client.on('error', () => client.terminate());
  // The client needs this socket id before it can request a signature for a channel.
  send(client, {
    event: 'pusher:connection_established',
    data: { socket_id: connection.socketId, activity_timeout: ACTIVITY_TIMEOUT_SECONDS },
  });

  // One limiter per connection, shared by all of its channels.
  const isTooFast = limitRate(CLIENT_EVENTS_PER_SECOND);
  client.on('message', (raw) => {
    try {
      receive(connection, channels, incomingSchema.parse(JSON.parse(String(raw))), isTooFast);
    } catch (failure) {
      sendError(client, failure instanceof RefusedEvent ? 4301 : 4200, (failure as Error).message);
    }
  });
}

class RefusedEvent extends Error {}

function limitRate(perSecond: number): () => boolean {
  const times: number[] = [];
  return () => {
    const now = Date.now();
    times.push(now);
    // Keeps the calls of the last 1000 ms. With a limit of 10, the eleventh call in that window
    // makes the length 11 and returns true. Refused calls are counted too, so a client that keeps
    // sending at that pace stays blocked.
    while ((times[0] ?? now) <= now - 1000) times.shift();
    return times.length > perSecond;
  };
}

function receive(
  connection: PushConnection,
  channels: PushChannels,
  { event, channel = '', data }: z.output<typeof incomingSchema>,
  isTooFast: () => boolean,
): void {
  if (event === 'pusher:ping') connection.send({ event: 'pusher:pong' });
  else if (event === 'pusher:subscribe') subscribe(connection, channels, subscribeSchema.parse(data));
  else if (event === 'pusher:unsubscribe') channels.leave(connection, subscribeSchema.parse(data).channel);
  else if (event.startsWith('client-')) {
    // Client events need a private or presence channel that the sender has joined. This check
    // comes first, so events refused here don't use up the rate limit.
    if (!needsAuth(channel) || !connection.channels.has(channel)) {
      throw new RefusedEvent(`Client event rejected: not subscribed to ${channel}.`);
    }
    if (isTooFast()) throw new RefusedEvent('Client event rejected because you exceeded the rate limit.');
    channels.tell(connection, channel, event, data);
  }
}

function subscribe(
  connection: PushConnection,
  channels: PushChannels,
  { channel, auth = '', channel_data: channelData }: z.output<typeof subscribeSchema>,
): void {
  try {
    if (needsAuth(channel) && !channels.isSigned(auth, connection.socketId, channel, channelData)) {
      throw new SubscriptionError('AuthError', 401, `Invalid signature for ${channel}.`);
    }
    channels.join(connection, channel, readMember(channel, channelData));
  } catch (failure) {
    // Only refused subscriptions are answered on the channel. Other failures, such as malformed
    // `channel_data`, go up to `serve`, which reports them with code 4200.
    if (!(failure instanceof SubscriptionError)) throw failure;
    const data = { type: failure.type, error: failure.message, status: failure.status };
    connection.send({ event: 'pusher:subscription_error', channel, data });
  }
}

function readMember(channel: string, channelData: string | undefined): PushMember | null {
  // Without `channel_data`, a presence channel fails here, because `{}` lacks the required
  // `user_id`.
  return channel.startsWith('presence-') ? memberSchema.parse(JSON.parse(channelData ?? '{}')) : null;
}
