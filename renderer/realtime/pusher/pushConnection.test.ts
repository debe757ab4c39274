// @vitest-environment jsdom
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { WebSocket } from 'ws';
import { startTenant, type Tenant } from '../../../tenant/startTenant';
import { trustTenantCertificate } from '../../../tenant/testing/trustTenantCertificate';
import { lateBound } from '../../foundation/lateBound';
import { AppNav } from '../../foundation/session/AppNav';
import { listRooms } from '../../server/chatService/rooms';
import { chatConfig } from '../../server/chatService/settings';
import { transactions } from '../../server/transactions';
import { loadPushLibrary } from './PushClient';
import { tarnisPusher } from './tarnisPusher';

const folder = mkdtempSync(join(tmpdir(), 'push-'));
/**
 * The store and the auth service below hold on to this object, so it is changed in place and never
 * replaced.
 */
const auth = { sessionId: '', refreshToken: '' };
let tenant: Tenant;
let leaveTenant: () => void;
/**
 * Each entry is an action name followed by the arguments of the action. Tests empty the list to
 * tell new actions from earlier ones.
 */
let received: [string, ...unknown[]][] = [];

/** Waits until the action was dispatched, and returns its arguments. */
const receives = (action: string, fits: (values: unknown[]) => boolean = () => true) =>
  vi.waitFor(
    () => {
      // Takes the oldest matching entry. The error makes waitFor try again, and its text lists
      // what did arrive if the time runs out.
      const found = received.find(([name, ...values]) => name === action && fits(values));
      if (!found) throw new Error(`${action} hasn't come; only ${received.map(([name]) => name).join(', ')}`);
      return found.slice(1);
    },
    { interval: 10 },
  );

type SignedIn = { access_token: string; refresh_token: string; user: { id: number } };
let person: number;
let rooms: number[];

// The order matters: the tenant must run before its certificate and address can be used, and the
// sign-in uses a relative path, so the domain is set before it.
beforeAll(async () => {
  await loadPushLibrary();
  tenant = await startTenant({ cacheFolder: folder });
  leaveTenant = trustTenantCertificate(tenant);
  AppNav.Set('domain', new URL(tenant.address).host);
  const [account] = tenant.accounts;
  const response = (await transactions.postRequest('/api/v1/auth/login', {
    email: account?.email,
    password: account?.password,
  })) as SignedIn;
  Object.assign(auth, { sessionId: response.access_token, refreshToken: response.refresh_token });
  person = response.user.id;
  lateBound.setStore({ getState: () => ({ auth }) } as never);
  // Writes the new token into `auth`, so that later reads through the store's getState see it too.
  lateBound.setAuthService({
    refresh: async () => {
      const renewed = (await transactions.postRequest('/api/v1/auth/refresh', {
        refresh_token: auth.refreshToken,
      })) as SignedIn;
      auth.sessionId = renewed.access_token;
      return auth.sessionId;
    },
  } as never);
  // Any action creator that is looked up here returns its own name and arguments as an array,
  // which `dispatch` then records in `received`.
  lateBound.setTarnisRealtimeActions(
    new Proxy({} as never, {
      get:
        (_target, name) =>
        (...values: unknown[]) => [name, ...values],
    }),
  );
  rooms = ((await listRooms(auth.sessionId, {}))?.rooms ?? []).map(({ id }) => Number(id));
});

beforeEach(async () => {
  received = [];
  const { pusher } = (await chatConfig(auth.sessionId)) ?? {};
  tarnisPusher.init({
    key: pusher?.key,
    cluster: pusher?.cluster,
    sessionId: auth.sessionId,
    currentUserId: person,
    currentBusinessId: pusher?.business_id,
    dispatch: ((action: [string]) => void received.push(action)) as never,
    batchAuth: pusher?.batch_auth,
  });
  tarnisPusher.subscribeInbox(person, pusher?.business_id);
  // Vitest runs a function returned from beforeEach as the cleanup after the test, so each test
  // starts with a new connection.
  return () => tarnisPusher.disconnect();
});

afterAll(async () => {
  leaveTenant();
  await tenant.stop();
});

it('receives messages, typing indicators and presence of colleagues', async () => {
  for (const room of rooms) tarnisPusher.subscribePresence(room);
  await receives('presenceSnapshot');
  tenant.control.sendMessage({ from: 'Lena Fischer', to: 'Robin Hale', text: 'Are you there?' });
  const [{ message }] = (await receives('messageCreated')) as [{ message: { body: string; room_id: number } }];
  expect(message.body).toBe('Are you there?');
  tenant.control.type({ from: 'Lena Fischer', in: 'Robin Hale' });
  // The room ID comes from the name of the presence channel and is therefore a string, while the
  // message carries a number.
  expect((await receives('typingChanged'))[0]).toBe(String(message.room_id));
});

it('if the session token has expired, refreshes it and then authorizes all channels with one request', async () => {
  // Waits for the connection first, so that the subscriptions below go out at once instead of
  // being deferred.
  await tarnisPusher.waitForConnected();
  tenant.control.expireAccessTokens();
  const path = '/api/v1/chat/pusher/auth/batch';
  // Requests from before this point are cut off below, so they can't distort the expected
  // statuses.
  const before = tenant.control.received({ path }).length;
  for (const room of rooms) tarnisPusher.subscribeRoom(room);
  for (const room of rooms) tarnisPusher.subscribePresence(room);
  // The last room is requested last, so its snapshot is the one to wait for.
  await receives('presenceSnapshot', ([room]) => room === String(rooms.at(-1)));
  const requests = tenant.control.received({ path }).slice(before);
  // The first request fails because of the expired token, and the second repeats it with the new
  // one. A further entry would mean that the room and presence channels weren't authorized
  // together.
  expect(requests.map(({ status }) => status)).toEqual([401, 200]);
  expect(tarnisPusher.getPresenceRoomIds()).toHaveLength(rooms.length);
});

it('restores all channels after a lost connection and loads missed messages', async () => {
  const [room] = rooms;
  tarnisPusher.subscribePresence(room);
  await receives('presenceSnapshot');
  // Without this, the next wait would be satisfied by the snapshot from the first connection.
  received = [];
  tenant.control.dropPushConnections();
  await receives('presenceSnapshot');
  expect(tarnisPusher.getConnectionState()).toBe('connected');
  tenant.control.sendMessage({ from: 'Lena Fischer', to: 'Robin Hale', text: 'Back?' });
  await receives('messageCreated');
  await receives('resyncChatsAfterReconnect');
});

it('after too many requests, waits for the time that the server demands before subscribing a channel', async () => {
  // This action shows that the inbox channel has been subscribed.
  await receives('firstSubscribeNeedsCatchUp');
  tenant.control.rateLimit({ path: '/api/v1/chat/pusher/auth', retryAfterSeconds: 1 });
  // Makes a random share of the delay, if there is one, the same in each run.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const start = Date.now();
  tarnisPusher.subscribePresence(rooms[0]);
  await receives('presenceSnapshot');
  // The server demands 1000 ms. The limit is slightly lower to tolerate inexact timers.
  expect(Date.now() - start).toBeGreaterThan(950);
});

it('checks before the sign-in whether the push service can be reached', async () => {
  tarnisPusher.disconnect();
  // The WebSocket class of jsdom doesn't work in Node, so the class of the `ws` package replaces it.
  vi.stubGlobal('WebSocket', WebSocket);
  await expect(tarnisPusher.checkReachability()).resolves.toBe(true);
  // The check takes the address from this stored cluster when there is no connection. Nothing
  // answers at this one, so the result changes to false.
  localStorage.setItem('last_pusher_cluster', 'nowhere.localhost:1');
  await expect(tarnisPusher.checkReachability()).resolves.toBe(false);
});
