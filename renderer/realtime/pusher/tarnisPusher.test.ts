// @vitest-environment jsdom
import Pusher from 'pusher-js';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { lateBound } from '../../foundation/lateBound';
import { authorizePusherChannel, authorizePusherChannels } from '../../server/chatService/settings';
import { RESYNC_DELAY_MS } from './pusherRetries';
import { tarnisPusher } from './tarnisPusher';
import { createTestPushService } from './testPushService';

// Without a factory, Vitest replaces the module's functions with mocks that return undefined.
// beforeEach gives them their normal answers.
vi.mock('../../server/chatService/settings');

/**
 * The IDs match the user 7 and the business 3 that `connect` uses by default.
 */
const inbox = 'private-user-inbox-7-business-3';
/**
 * The push library reads the user's own member ID for presence channels from `channel_data`, so it
 * must name user 7 as well.
 */
const auth = { auth: 'key:signature', channel_data: '{"user_id":"7"}' };
/**
 * The looser types let tests answer with malformed values, such as undefined or a piece of HTML.
 */
const single = vi.mocked(authorizePusherChannel as (...values: unknown[]) => Promise<unknown>);
const batch = vi.mocked(
  authorizePusherChannels as (token: unknown, options: { channelNames: readonly string[] }) => Promise<unknown>,
);
const batchedNames = () => batch.mock.calls.map(([, { channelNames }]) => channelNames);

let service: ReturnType<typeof createTestPushService>;
let received: unknown[][];
/**
 * What `dispatch` returns for an action name. beforeEach doesn't reset it, so a test that sets a
 * value must take it back.
 */
const results: Record<string, unknown> = {};
const receivedBy = (action: string) => received.filter(([name]) => name === action).map(([, ...values]) => values);

const connect = (options: Partial<Parameters<typeof tarnisPusher.init>[0]> = {}) =>
  tarnisPusher.init({
    key: 'key',
    cluster: 'eu',
    sessionId: 'token',
    currentUserId: 7,
    currentBusinessId: 3,
    dispatch: ((action: unknown[]) => {
      received.push(action);
      return results[action[0] as string];
    }) as never,
    batchAuth: true,
    ...options,
  });
/**
 * The asynchronous variant also lets promises settle between timers. Authorization needs this,
 * because its answers arrive through promises.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  // The clock must be fake before the service and the connection create timers. Together with the
  // fixed random value, this makes retry times exact.
  vi.useFakeTimers({ now: 1_000_000 });
  vi.spyOn(Math, 'random').mockReturnValue(0);
  received = [];
  service = createTestPushService();
  // Differs from the 'token' that `connect` passes, so a test can tell which of the two an
  // authorization request used.
  lateBound.setStore({ getState: () => ({ auth: { sessionId: 'fresh' } }) } as never);
  lateBound.setTarnisRealtimeActions(
    new Proxy({} as never, {
      get:
        (_target, name) =>
        (...values: unknown[]) => [name, ...values],
    }),
  );
  // This answer is wrapped in `ms_response`, while some tests resolve with the bare `auth`. Both
  // forms must work.
  single.mockReset().mockImplementation(async () => ({ ms_response: auth }));
  batch.mockReset().mockImplementation(async (_token, { channelNames }) => ({
    auths: Object.fromEntries(channelNames.map((name) => [name, auth])),
    errors: {},
  }));
});

afterEach(() => {
  // Runs while the clock is still fake, so that the pending fake timers are cleared by the
  // matching clearTimeout.
  tarnisPusher.disconnect();
  vi.useRealTimers();
});

describe('the push connection', () => {
  // The second inbox request replaces the first, because a slot holds one entry. The inbox comes
  // before the rooms, and the meeting isn't subscribed at all, because meetings aren't deferred.
  // Later, 42 and '42' lead to the same channel object without a new subscription.
  it('after connecting, subscribes the rooms and the last inbox that were requested before, each only once', async () => {
    expect(tarnisPusher.subscribeRoom(42)).toBeNull();
    tarnisPusher.subscribePresence(42);
    tarnisPusher.subscribeInbox(7, 2);
    tarnisPusher.subscribeInbox(7, 3);
    expect(tarnisPusher.subscribeMeeting(5, {})).toBeNull();
    connect();
    await pass(100);
    expect(service.subscriptions).toEqual([inbox, 'private-room-42', 'presence-room-42']);
    expect(tarnisPusher.subscribeRoom('42')).toBe(tarnisPusher.subscribeRoom(42));
    await pass(100);
    expect(service.subscriptions).toHaveLength(3);
  });

  // A different cluster alone doesn't interrupt a working connection. An empty key, in contrast,
  // gives no client.
  it('if the server names another push cluster, keeps the connection and stores the new cluster for the next start', () => {
    const client = connect();
    expect(connect({ cluster: 'us2' })).toBe(client);
    expect(localStorage.getItem('last_pusher_cluster')).toBe('us2');
    expect(connect({ key: '' })).toBeNull();
  });

  // A plain cluster name becomes a host of the public push service, while a value with a host and
  // port is used as it is.
  it.each([
    ['eu', 'wss://ws-eu.pusher.com:443/app/key'],
    ['push.acme.localhost:4443', 'wss://push.acme.localhost:4443/app/key'],
  ])('connects to the address of the push cluster %s', async (cluster, address) => {
    connect({ cluster });
    await pass(100);
    expect(service.addresses[0]).toContain(address);
  });

  // After each drop, 1200 ms are enough to connect again but less than the 1500 ms of
  // RESYNC_DELAY_MS. scheduleResync restarts its timer on each call, so nothing has been reloaded
  // after 2400 ms, and a single reload follows.
  it('loads missed data only once after two quick reconnects', async () => {
    connect();
    await pass(100 + RESYNC_DELAY_MS);
    received.length = 0;
    service.drop();
    await pass(1200);
    service.drop();
    await pass(1200);
    expect(receivedBy('connectionStateChanged')).toEqual([
      ['connecting'],
      ['connected'],
      ['connecting'],
      ['connected'],
    ]);
    expect(receivedBy('resyncChatsAfterReconnect')).toHaveLength(0);
    await pass(RESYNC_DELAY_MS);
    expect(receivedBy('resyncChatsAfterReconnect')).toHaveLength(1);
  });

  // On 'offline', the push library sends a ping instead of closing the connection at once. The 11
  // seconds cover the wait for the missing answer and the opening of the second connection.
  it('connects again soon if the push service no longer responds after a change of the network', async () => {
    connect();
    await pass(100);
    service.isSilent = true;
    Pusher.Runtime.getNetwork().emit('offline');
    await pass(11_000);
    expect(service.addresses).toHaveLength(2);
  });

  // Without a client the answer is false at once. The second promise is created before the clock
  // moves, so it really waits for the connection.
  it('waitForConnected resolves to true once the connection is open', async () => {
    await expect(tarnisPusher.waitForConnected()).resolves.toBe(false);
    connect();
    const waiting = tarnisPusher.waitForConnected();
    await pass(10);
    await expect(waiting).resolves.toBe(true);
    await expect(tarnisPusher.checkReachability()).resolves.toBe(true);
  });
});

describe('authorizing push channels', () => {
  // Channels requested in the same short period share a request. The 20 ms pause ends that period,
  // so rooms 3 and 4 form a second batch. Room 5 is alone and uses the request for a single
  // channel.
  it('sends only one authorization request for channels that are subscribed at the same time', async () => {
    connect();
    await pass(5);
    for (const room of [1, 2]) tarnisPusher.subscribeRoom(room);
    await pass(20);
    for (const room of [3, 4]) tarnisPusher.subscribeRoom(room);
    await pass(20);
    expect(batchedNames()).toEqual([
      ['private-room-1', 'private-room-2'],
      ['private-room-3', 'private-room-4'],
    ]);
    expect(batch.mock.calls[0]?.[0]).toBe('fresh');
    tarnisPusher.subscribeRoom(5);
    await pass(20);
    expect(single).toHaveBeenCalledTimes(1);
    expect(service.subscriptions).toHaveLength(5);
  });

  it('splits the authorization of 250 channels into requests for at most 100 channels each', async () => {
    connect();
    await pass(5);
    for (let room = 1; room <= 250; room++) tarnisPusher.subscribeRoom(room);
    await pass(20);
    expect(batchedNames().map((names) => names.length)).toEqual([100, 100, 50]);
    expect(service.subscriptions).toHaveLength(250);
  });

  // The failure for rooms 1 and 2 is cancelled by the success for 3 and 4. The empty answer for 5
  // and 6 counts as one failure again, and the HTML for 7 and 8 is the second in a row. Rooms 9
  // and 10 are then authorized singly, so the batch count stays at 4. All ten rooms still get in,
  // and disconnecting allows batches again.
  it('after two successive failed requests for several channels, authorizes each channel with its own request', async () => {
    const twoRooms = async (first: number) => {
      for (const room of [first, first + 1]) tarnisPusher.subscribeRoom(room);
      await pass(20);
    };
    connect();
    await pass(5);
    batch.mockRejectedValueOnce({ error: 'Timeout error' });
    await twoRooms(1);
    await twoRooms(3);
    batch.mockResolvedValueOnce(undefined);
    await twoRooms(5);
    expect(tarnisPusher.signsOffInBatches()).toBe(true);
    batch.mockResolvedValueOnce('<html>');
    await twoRooms(7);
    expect(tarnisPusher.signsOffInBatches()).toBe(false);
    await twoRooms(9);
    expect(batch).toHaveBeenCalledTimes(4);
    expect(new Set(service.subscriptions).size).toBe(10);
    tarnisPusher.disconnect();
    connect();
    expect(tarnisPusher.signsOffInBatches()).toBe(true);
  });

  // Room 2 has an error and room 3 is missing from the answer, and both are dropped. Neither
  // counts as unavailable, because the refusal didn't come from the push service, so they may be
  // requested again.
  it('if the server authorizes only some of the requested channels, joins only these', async () => {
    connect();
    await pass(5);
    batch.mockResolvedValueOnce({
      auths: { 'presence-room-1': auth },
      errors: { 'presence-room-2': { code: 'not_member' } },
    });
    for (const room of [1, 2, 3]) tarnisPusher.subscribePresence(room);
    await pass(20);
    expect(tarnisPusher.getPresenceRoomIds()).toEqual(['1']);
    expect(tarnisPusher.getPresenceUnavailableRoomIds()).toEqual([]);
  });

  // After 29 of the 30 seconds the room is already listed, because the list includes pending
  // channels, but nothing has been sent to the push service. The subscription follows within the
  // next 1100 ms.
  it('after too many requests, waits for the time that the server demands before joining a channel', async () => {
    connect();
    await pass(5);
    single.mockRejectedValueOnce({ status: 429, retryAfterMs: 30_000 });
    tarnisPusher.subscribePresence(1);
    await pass(29_000);
    expect(tarnisPusher.getPresenceRoomIds()).toEqual(['1']);
    expect(service.subscriptions).toEqual([]);
    await pass(1100);
    expect(service.subscriptions).toEqual(['presence-room-1']);
  });

  // The first authorization fails after 20 seconds, long after the drop at 100 ms. By then the
  // channel has been subscribed on the new connection, and the late failure must not remove it.
  it('after a reconnect, ignores a failed authorization for the previous connection', async () => {
    connect();
    await pass(5);
    single.mockImplementationOnce(() => new Promise((_, fail) => setTimeout(fail, 20_000, { error: 'Timeout error' })));
    tarnisPusher.subscribePresence(1);
    await pass(100);
    service.drop();
    await pass(30_000);
    expect(service.subscriptions).toEqual(['presence-room-1']);
    expect(tarnisPusher.getPresenceRoomIds()).toEqual(['1']);
  });

  // A refused room isn't retried by itself within 10 seconds. Opening it again subscribes it, and
  // since events may have been missed in between, a full reload follows.
  it('if a room’s channel was refused, subscribes it when the room is opened again, and then loads missed data', async () => {
    connect();
    await pass(5);
    single.mockRejectedValueOnce({ status: 500 });
    tarnisPusher.subscribeRoom(9);
    await pass(10_000);
    expect(service.subscriptions).toEqual([]);
    received.length = 0;
    tarnisPusher.subscribeRoom(9);
    await pass(100 + RESYNC_DELAY_MS);
    expect(service.subscriptions).toEqual(['private-room-9']);
    expect(receivedBy('resyncChatsAfterReconnect')).toHaveLength(1);
  });

  // The first attempt has no token from either the options or the store. The second call of
  // `connect` supplies one, and the inbox is then subscribed without another request from the
  // page.
  it('if the session token is still missing, subscribes the inbox channel later', async () => {
    lateBound.setStore({ getState: () => ({ auth: {} }) } as never);
    connect({ sessionId: null });
    await pass(5);
    tarnisPusher.subscribeInbox(7, 3);
    await pass(5);
    connect({ sessionId: 'token' });
    await pass(1100);
    expect(service.subscriptions).toEqual([inbox]);
  });
});

describe('subscribing the inbox channel', () => {
  // The delays grow up to LONGEST_RETRY_MS, which is 300 seconds. The listed waits add up to 751
  // seconds and so fit into the 800. The next attempt is due at about 1051 seconds, which the last
  // pause of 300 seconds reaches.
  it('if the inbox channel is refused, tries again after growing delays, and loads missed data afterwards', async () => {
    connect();
    tarnisPusher.subscribeInbox(7, 3);
    await pass(RESYNC_DELAY_MS);
    service.refuse(inbox, { type: 'ServerError' });
    service.drop();
    await pass(800_000);
    // The first entry is the successful subscription before the drop, so it is left out.
    const [, ...attempts] = service.subscribedAt;
    // slice(1) shifts the list by one, so `attempts[index]` is the attempt before `at`. The
    // difference is rounded to tenths of a second: 1040 ms becomes 1.
    const waits = attempts.slice(1).map((at, index) => Math.round((at - (attempts[index] ?? 0)) / 100) / 10);
    expect(waits).toEqual([1, 2, 3, 5, 10, 30, 100, 300, 300]);
    received.length = 0;
    service.accept(inbox);
    await pass(300_000 + RESYNC_DELAY_MS);
    expect(receivedBy('resyncChatsAfterReconnect')).toHaveLength(1);
  });

  // While both kinds of request fail, nothing is subscribed. Once single requests work again, the
  // retry of the inbox succeeds and brings the room along, so the room needn't wait for its own
  // timer.
  it('after an outage, subscribing the inbox channel also retries the other failed channels', async () => {
    batch.mockRejectedValue({ status: 502 });
    single.mockRejectedValue({ status: 502 });
    connect();
    tarnisPusher.subscribeInbox(7, 3);
    tarnisPusher.subscribeRoom(42);
    await pass(500);
    expect(service.subscriptions).toEqual([]);
    single.mockResolvedValue(auth);
    await pass(1500);
    expect(service.subscriptions).toEqual([inbox, 'private-room-42']);
  });

  // The reconnect takes up to about 1.2 seconds, so the first reload is over after 9 seconds. The
  // inbox is authorized 10 seconds after that reconnect and may have missed events until then, so
  // a second reload follows before 14 seconds have passed.
  it('loads missed data after a reconnect, and again if the inbox channel is subscribed much later', async () => {
    connect();
    tarnisPusher.subscribeInbox(7, 3);
    await pass(100 + RESYNC_DELAY_MS);
    received.length = 0;
    single.mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 10_000, auth)));
    service.drop();
    await pass(9000);
    expect(receivedBy('resyncChatsAfterReconnect')).toHaveLength(1);
    await pass(5000);
    expect(receivedBy('resyncChatsAfterReconnect')).toHaveLength(2);
  });

  // The first subscription needs the smaller reload and not the full one, because there was no
  // earlier connection whose events could have been missed.
  it('loads missed data after the first subscription of the inbox channel if the room list was loaded before', async () => {
    results.firstSubscribeNeedsCatchUp = true;
    connect();
    await pass(100 + RESYNC_DELAY_MS);
    received.length = 0;
    tarnisPusher.subscribeInbox(7, 3);
    await pass(100 + RESYNC_DELAY_MS);
    // Reset before the expectations, so that a failure here doesn't change the following tests.
    results.firstSubscribeNeedsCatchUp = false;
    expect(receivedBy('catchUpAfterFirstSubscribe')).toHaveLength(1);
    expect(receivedBy('resyncChatsAfterReconnect')).toHaveLength(0);
  });

  // The business ID 3 in the context isn't used as a substitute here, unlike in personalInbox.
  it('does not subscribe the inbox channel if the business ID is missing', () => {
    const write = vi.spyOn(console, 'error').mockReturnValue();
    connect();
    expect(tarnisPusher.subscribeInbox(7, null)).toBeNull();
    expect(write.mock.calls[0]?.[0]).toContain('subscribeInbox: missing id');
  });
});

describe('events from the push service', () => {
  const room = 'private-room-9';

  // An expected null means that nothing may be dispatched. Inbox events take the room from the
  // payload; room events normally take it from the channel name, hence the string '9'. Events from
  // user 7 are the user's own and are ignored, even if the ID is '7'. Of 99 combining marks on a
  // letter, 8 remain. The event 'constructor' guards against finding a handler among the
  // properties that every plain object inherits.
  it.each([
    [
      inbox,
      'message:created',
      { id: 1, room_id: 4 },
      ['messageCreated', { roomId: 4, message: { id: 1, room_id: 4 } }],
    ],
    [inbox, 'member:removed', { user_id: 1, roomId: 4 }, ['memberRemoved', { user_id: 1, roomId: 4 }]],
    [inbox, 'room:deleted', {}, null],
    [room, 'message:created', { id: 1 }, ['messageCreated', { roomId: '9', message: { id: 1 } }]],
    [room, 'message:updated', { id: 1 }, ['messageUpdated', { roomId: '9', id: 1 }]],
    [
      room,
      'message:updated',
      { body: `e${'\u0301'.repeat(99)}` },
      ['messageUpdated', { roomId: '9', body: `e${'\u0301'.repeat(8)}` }],
    ],
    [room, 'message:deleted', null, ['messageDeleted', { roomId: '9' }]],
    [room, 'room:updated', { room_id: 7 }, ['roomUpdated', { roomId: 7 }]],
    [room, 'room:policy-changed', { room_id: 7 }, ['roomPolicyChanged', { roomId: '9' }]],
    [room, 'client-read', { user_id: '7', message_id: 5 }, null],
    [
      room,
      'client-read',
      { user_id: 8, message_id: 5 },
      ['messageRead', { roomId: '9', userId: 8, lastReadMessageId: 5 }],
    ],
    [room, 'constructor', {}, null],
    ['presence-room-9', 'client-typing', { user_id: 8, name: 'Ben' }, ['typingChanged', '9', 8, 'Ben']],
    ['presence-room-9', 'client-typing', { user_id: 7 }, null],
    ['presence-room-9', 'client-presence-state', { user_id: 8 }, ['presenceStateChanged', 8, 'active']],
  ])(
    'on the channel %s, the event %s with the payload %j dispatches the right action or is ignored',
    async (channel, event, data, expected) => {
      connect();
      tarnisPusher.subscribeInbox(7, 3);
      tarnisPusher.subscribeRoom(9);
      tarnisPusher.subscribePresence(9);
      await pass(100);
      // Removes the actions caused by connecting and subscribing, so that the comparison sees the
      // emitted event alone.
      received.length = 0;
      service.emit(channel, event, data);
      expect(received).toEqual(expected ? [expected] : []);
    },
  );

  // Both events report a change, but the sweep is started just for the one with `typing: true`,
  // since the end of typing leaves no indicator to remove.
  it('when Ask AI begins to type, starts the timer that removes old typing indicators', async () => {
    connect();
    tarnisPusher.subscribeRoom(9);
    await pass(100);
    service.emit(room, 'ask_ai:typing', { user_id: 2, typing: true });
    service.emit(room, 'ask_ai:typing', { user_id: 2, typing: false });
    expect(receivedBy('aiTypingChanged').map(([change]) => (change as { typing: boolean }).typing)).toEqual([
      true,
      false,
    ]);
    expect(receivedBy('ensureTypingSweep')).toHaveLength(1);
  });

  it('an error in the handling of an event does not reach the push library', async () => {
    connect();
    tarnisPusher.subscribeRoom(9);
    await pass(100);
    // Without action creators, handling the event fails. beforeEach sets them again for the next
    // test.
    lateBound.setTarnisRealtimeActions(null);
    expect(() => service.emit(room, 'message:created', { id: 1 })).not.toThrow();
  });

  // Leaving and joining happen before the first subscription has finished. Handlers left over from
  // the first time would report the message twice.
  it('receives each event only once if the page has left a room and joined it again at once', async () => {
    connect();
    await pass(5);
    tarnisPusher.subscribeRoom(9);
    tarnisPusher.unsubscribeRoom(9);
    tarnisPusher.subscribeRoom(9);
    await pass(100);
    service.emit(room, 'message:created', { id: 1 });
    expect(receivedBy('messageCreated')).toHaveLength(1);
  });

  // The events are emitted without waiting for the subscription, because the handlers are bound as
  // soon as the channel is opened.
  it('converts the events of a meeting and passes them to the right callbacks', async () => {
    const onStatusChange = vi.fn();
    const onProgress = vi.fn();
    connect();
    await pass(5);
    lateBound.setStore({ getState: () => ({}) } as never);
    tarnisPusher.subscribeMeeting(5, { onStatusChange, onProgress });
    service.emit('private-ai-notepad-meeting-5', 'meeting:status', { error_message: 'no sound' });
    service.emit('private-ai-notepad-meeting-5', 'meeting:status', { status: 'ready', processing_stage: null });
    service.emit('private-ai-notepad-meeting-5', 'capture:progress', {});
    expect(onStatusChange.mock.calls).toEqual([
      [{ status: 'unknown', failureReason: 'no sound' }],
      [{ status: 'ready', failureReason: undefined, processingStage: null }],
    ]);
    expect(onProgress).toHaveBeenCalledWith({ percent: 0 });
  });
});

describe('joining a presence channel', () => {
  // The page leaves while the subscription is still pending. Each subscription that reached the
  // service must therefore be matched by a leave, and no snapshot may arrive.
  it('after a reconnect, does not stay in a presence channel that the page has already left', async () => {
    connect();
    await pass(5);
    tarnisPusher.subscribePresence(1);
    tarnisPusher.unsubscribePresence(1);
    service.drop();
    await pass(2000);
    expect(service.left.length).toBe(service.subscriptions.length);
    expect(receivedBy('presenceSnapshot')).toEqual([]);
  });

  // An error type other than 'AuthError' marks the room as unavailable, so the next request
  // returns null without asking the service. Disconnecting clears the mark.
  it('after the push service has refused a presence channel, requests it again only after the next sign-in', async () => {
    service.refuse('presence-room-1', { type: 'LimitReached' });
    connect();
    tarnisPusher.subscribePresence(1);
    await pass(100);
    expect(tarnisPusher.getPresenceUnavailableRoomIds()).toEqual(['1']);
    expect(tarnisPusher.subscribePresence(1)).toBeNull();
    tarnisPusher.disconnect();
    connect();
    expect(tarnisPusher.subscribePresence(1)).not.toBeNull();
  });

  // The snapshot includes the user, and its IDs are strings because they are object keys. The
  // library turns the internal event into `{ id, info }` and keeps the numeric ID.
  it('the page learns who is in a presence channel, and who joins it later', async () => {
    service.setMembers('presence-room-1', [8]);
    connect();
    tarnisPusher.subscribePresence(1);
    await pass(100);
    service.emit('presence-room-1', 'pusher_internal:member_added', { user_id: 9, user_info: {} });
    expect(receivedBy('presenceSnapshot')).toEqual([
      [
        '1',
        [
          { id: '7', info: { name: 'Ann' } },
          { id: '8', info: { name: 'Person 8' } },
        ],
      ],
    ]);
    expect(receivedBy('presenceMemberAdded')).toEqual([['1', { id: 9, info: {} }]]);
  });
});

describe('events that the page sends to other users', () => {
  // Returns the room ID, the state and the time in tenths of a second. The prefix 'presence-room-'
  // has 14 characters, and 200 ms become 2.
  const statesSince = (start: number) =>
    service.clientEvents.map(({ channel, data, at }) => [
      channel.slice(14),
      data.state,
      Math.round((at - start) / 100),
    ]);

  // Room 2 has no other members, so it is skipped and the result is 2. The second message follows
  // 0.2 seconds after the first.
  it('reports to all rooms with other members that the user is idle, one room after the other', async () => {
    service.setMembers('presence-room-1', [8]);
    service.setMembers('presence-room-3', [8, 9]);
    connect();
    for (const room of [1, 2, 3]) tarnisPusher.subscribePresence(room);
    await pass(100);
    const start = Date.now();
    expect(tarnisPusher.broadcastPresenceState('idle')).toBe(2);
    await pass(1000);
    expect(statesSince(start)).toEqual([
      ['1', 'idle', 0],
      ['3', 'idle', 2],
    ]);
  });

  // User 8 joins three shared rooms at intervals of 500 ms. Room 2 has the fewest members, so it
  // alone is told, 5 seconds after the last join.
  it('when a colleague comes online, tells only the smallest shared room that the user is idle', async () => {
    for (const [room, ids] of [
      [1, [9, 10]],
      [2, [9]],
      [3, [9, 10, 11]],
    ] as const) {
      service.setMembers(`presence-room-${room}`, ids);
    }
    connect();
    for (const room of [1, 2, 3]) tarnisPusher.subscribePresence(room);
    await pass(100);
    tarnisPusher.broadcastPresenceState('idle');
    await pass(1000);
    // Removes the messages of the broadcast above, so that those caused by the joins remain.
    service.clientEvents.length = 0;
    for (const room of [1, 2, 3]) {
      service.emit(`presence-room-${room}`, 'pusher_internal:member_added', { user_id: 8, user_info: {} });
      await pass(500);
    }
    // The loop waits 500 ms after the last join, so this goes back to the moment of that join.
    const lastJoin = Date.now() - 500;
    await pass(60_000);
    expect(statesSince(lastJoin)).toEqual([['2', 'idle', 50]]);
  });

  // triggerDelivered accepts a room that isn't open yet: it opens the channel and sends the
  // confirmation once subscribed. triggerRead needs a finished subscription and otherwise returns
  // false without sending later.
  it('confirms the delivery of a message as soon as the room’s channel is subscribed', async () => {
    connect();
    await pass(5);
    expect(tarnisPusher.triggerDelivered(9, 100)).toBe(true);
    expect(tarnisPusher.triggerRead(9, 100)).toBe(false);
    await pass(100);
    expect(tarnisPusher.triggerRead(9, 100)).toBe(true);
    await pass(10);
    expect(service.clientEvents.map(({ event, data }) => [event, data])).toEqual([
      ['client-delivered', { user_id: 7, last_delivered_message_id: 100 }],
      ['client-read', { user_id: 7, last_read_message_id: 100 }],
    ]);
  });

  // The authorization takes 11 seconds. The channel is still subscribed then, but the waiting
  // confirmation has been given up and isn't sent late.
  it('does not confirm the delivery of a message if the subscription of the room’s channel takes too long', async () => {
    connect();
    await pass(5);
    single.mockImplementationOnce(() => new Promise((resolve) => setTimeout(() => resolve(auth), 11_000)));
    tarnisPusher.triggerDelivered(9, 100);
    await pass(12_000);
    expect(service.subscriptions).toEqual(['private-room-9']);
    expect(service.clientEvents).toEqual([]);
  });
});
