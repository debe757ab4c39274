/*
 * Runs the pusher-js client against the push service of a test tenant and checks what arrives over
 * the socket. `connect` asks the HTTP API for the key and cluster, and routes channel
 * authorization back through the same signed-in `send`, so a client acts for one user. `join`
 * waits until the server has accepted a subscription. The tests then call `event` before the
 * action that causes a message, because a message that comes while no handler is bound is lost to
 * them.
 */
import Pusher, { type Channel, type PresenceChannel } from 'pusher-js';
import { afterEach, expect, test, vi } from 'vitest';
import { type Send, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

const tenant = tenantForTests();
const clients: Pusher[] = [];
// `splice(0)` empties the list while handing over its clients, so no client is disconnected again
// after the next test.
afterEach(() => {
  for (const client of clients.splice(0)) client.disconnect();
});

async function connect(send: Send, key?: string): Promise<Pusher> {
  const { pusher } = (await send('GET /api/v1/chat/config')).body;
  const client = new Pusher(key ?? pusher.key, {
    cluster: pusher.cluster,
    wsHost: 'push.localhost',
    wssPort: tenant.port,
    forceTLS: true,
    enabledTransports: ['ws', 'wss'],
    channelAuthorization: {
      transport: 'ajax',
      endpoint: '',
      // The signature is bound to the socket id, so pusher-js calls this for each private or
      // presence subscription, and again after a reconnect.
      customHandler: async ({ socketId, channelName }, done) => {
        const { status, body } = await send('POST /api/v1/chat/pusher/auth', {
          socket_id: socketId,
          channel_name: channelName,
        });
        // The callback takes an error or a result. An error surfaces as
        // `pusher:subscription_error`, which makes `join` reject.
        done(status === 200 ? null : new Error(body.error.code), status === 200 ? body : null);
      },
    },
  });
  clients.push(client);
  return client;
}

/**
 * Never rejects: if the event doesn't come, the awaiting test runs into its timeout. Just the
 * first event counts, because a settled promise ignores later calls.
 */
const event = <Data = Record<string, unknown>>(channel: Channel, name: string): Promise<Data> =>
  new Promise((resolve) => channel.bind(name, resolve));

async function join(client: Pusher, name: string): Promise<Channel> {
  const channel = client.subscribe(name);
  // Both handlers are bound in the same tick as `subscribe`, before a reply from the server can be
  // handled.
  await new Promise<void>((resolve, reject) => {
    channel.bind('pusher:subscription_succeeded', () => resolve());
    channel.bind('pusher:subscription_error', reject);
  });
  return channel;
}

async function roomId(send: Send, name: string): Promise<number> {
  const { rooms } = (await send(`GET /api/v1/chat/rooms?q=${encodeURIComponent(name)}`)).body;
  // Takes the first match, so the name must be specific enough. An empty result throws here.
  return rooms[0].id;
}

test('a new message is sent to the room’s push channel, and to each member’s own channel with their unread count', async () => {
  const send = await signInTo(tenant);
  const room = await roomId(send, 'product-launch');
  // Clears older unread messages, so that the single message below gives a count of exactly 1.
  await send(`PATCH /api/v1/chat/rooms/${room}/mark_read`, {});
  const client = await connect(send);
  const inbox = await join(client, 'private-user-inbox-1-business-7');
  const channel = await join(client, `private-room-${room}`);

  const inInbox = event(inbox, 'message:created');
  const inRoom = event(channel, 'message:created');
  tenant.control.sendMessage({ from: 'Lena Fischer', to: 'product-launch', text: 'Servus!' });
  expect(await inInbox).toMatchObject({ body: 'Servus!', user_name: 'Lena Fischer', unread_count: 1 });
  expect(await inRoom).toMatchObject({ body: 'Servus!', room_id: room });

  // Bound before the request is sent, because the event can arrive ahead of the HTTP response.
  const unread = event(inbox, 'inbox:unread-changed');
  await send(`PATCH /api/v1/chat/rooms/${room}/mark_read`, {});
  expect(await unread).toEqual({ room_id: room, unread_count: 0, reason: 'read' });

  const long = event(channel, 'message:created');
  // The text has 5 × 3000 = 15,000 characters. The event is still expected, but with an empty body
  // and a flag in its place.
  tenant.control.sendMessage({ from: 'Lena Fischer', to: 'product-launch', text: 'long '.repeat(3000) });
  expect(await long).toMatchObject({ body: '', body_omitted: true });
});

test('in a direct chat, a reminder of the user’s own message shows the other person’s name', async () => {
  const send = await signInTo(tenant);
  // The inner awaits finish the subscription first. `due` itself stays a pending promise until the
  // reminder has been set.
  const due = event(await join(await connect(send), 'private-user-inbox-1-business-7'), 'reminder:due');
  const messages = `/api/v1/chat/rooms/${await roomId(send, 'Lena')}/messages`;
  const { message } = (await send(`POST ${messages}`, { body: 'I will bring the tents.' })).body;
  // The time lies 300 ms ahead, so the reminder comes due while the test is waiting for it.
  await send(`POST ${messages}/${message.id}/reminder`, { at: new Date(Date.now() + 300).toISOString() });
  expect(await due).toMatchObject({ message_id: message.id, room_name: 'Lena Fischer' });
});

test('members are notified of a new channel immediately, although it has no messages yet', async () => {
  const [robin, lena] = [await signInTo(tenant), await signInTo(tenant, tenant.accounts[1])];
  const added = event(await join(await connect(lena), 'private-user-inbox-2-business-7'), 'room:restored');
  const channel = { room_type: 'channel', name: 'Banner ideas', member_user_ids: [2] };
  const { room } = (await robin('POST /api/v1/chat/rooms', channel)).body;
  expect([await added, room.name]).toEqual([{ room_id: room.id }, 'banner-ideas']);
});

test('clients in a room are notified when a member comes online, becomes idle, types or goes offline', async () => {
  const send = await signInTo(tenant);
  const room = await roomId(send, 'product-launch');
  const channel = (await join(await connect(send), `presence-room-${room}`)) as PresenceChannel;
  // Presence ids are strings in pusher-js, hence '2' and '5' here, while the client events below
  // carry numeric ids.
  expect(channel.members.get('2')?.info.name).toBe('Lena Fischer');
  expect(channel.members.get('5')).toBeNull();

  const added = event(channel, 'pusher:member_added');
  tenant.control.setPresence({ person: 'yuki@acme.example', state: 'online' });
  expect(await added).toMatchObject({ id: '5' });
  const idle = event(channel, 'client-presence-state');
  tenant.control.setPresence({ person: 'yuki@acme.example', state: 'idle' });
  expect(await idle).toEqual({ user_id: 5, state: 'idle' });
  const removed = event(channel, 'pusher:member_removed');
  tenant.control.setPresence({ person: 'yuki@acme.example', state: 'offline' });
  expect(await removed).toMatchObject({ id: '5' });

  const typing = event(channel, 'client-typing');
  tenant.control.type({ from: 'Lena Fischer', in: 'product-launch' });
  expect(await typing).toEqual({ user_id: 2, name: 'Lena Fischer' });
});

test('a client can send at most ten events per second to the other members of a channel', async () => {
  const robin = await signInTo(tenant);
  const lena = await signInTo(tenant, tenant.accounts[1]);
  const name = `presence-room-${await roomId(robin, 'product-launch')}`;
  const [sender, receiver] = [await connect(robin), await connect(lena)];
  const heard = vi.fn();
  // The receiver joins and listens before the sender triggers anything, otherwise it could miss
  // some of the ten events.
  (await join(receiver, name)).bind('client-typing', heard);
  const channel = await join(sender, name);
  const refused = new Promise((resolve) => sender.connection.bind('error', resolve));
  // All eleven triggers run in one synchronous loop. The first ten are passed on and the eleventh
  // is answered with error 4301.
  for (let count = 0; count < 11; count += 1) channel.trigger('client-typing', { user_id: 1 });
  expect(await refused).toMatchObject({ data: { code: 4301 } });
  // The refusal and the ten events travel over different sockets, so the last events may arrive
  // after the refusal.
  await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(10));
});

test('users can’t subscribe to other people’s channels', async () => {
  const send = await signInTo(tenant);
  const room = await roomId(send, 'product-launch');
  // The batch is signed for socket id 1.2, which isn't the id of the connection opened below. The
  // answer is given per channel: one signature and two errors.
  const body = {
    socket_id: '1.2',
    channel_names: [`private-room-${room}`, 'private-room-110', 'private-user-inbox-2-business-7'],
  };
  const { auths, errors } = (await send('POST /api/v1/chat/pusher/auth/batch', body)).body;
  expect(Object.keys(auths)).toEqual([`private-room-${room}`]);
  expect(Object.values(errors)).toEqual([
    { code: 'forbidden', message: expect.any(String) },
    { code: 'forbidden', message: expect.any(String) },
  ]);

  const client = await connect(send);
  await join(client, `private-room-${room}`);
  // This subscription uses the signature of another connection, so it must be rejected.
  const forged = event(client.channel(`private-room-${room}`), 'pusher:subscription_error');
  // `send_event` writes the message directly and skips `customHandler`, which would fetch a
  // signature for the right socket.
  client.send_event('pusher:subscribe', { channel: `private-room-${room}`, auth: auths[`private-room-${room}`].auth });
  expect(await forged).toMatchObject({ type: 'AuthError', status: 401 });
});

test('a push client needs a valid key, and joins its channels again after a lost connection', async () => {
  const send = await signInTo(tenant);
  const probe = await connect(send, 'connectivity-probe');
  // The server completes the WebSocket handshake before it refuses the key, so the client can
  // receive code 4001.
  const error = await new Promise((resolve) => probe.connection.bind('error', resolve));
  expect(error).toMatchObject({ error: { data: { code: 4001 } } });

  const client = await connect(send);
  const inbox = await join(client, 'private-user-inbox-1-business-7');
  // Bound after the first join has succeeded, so only the new subscription after the reconnect can
  // resolve it.
  const back = event(inbox, 'pusher:subscription_succeeded');
  tenant.control.dropPushConnections();
  await back;
  expect(client.connection.state).toBe('connected');
});
