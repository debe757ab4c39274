// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../auth/AuthService';
import { AuthActions } from '../auth/AuthActions';
import { setCredentials } from '../auth/authCreators';
import { addChats } from '../chats/lifecycle/chatUpdates';
import { KV } from '../foundation/KV';
import { AppNav } from '../foundation/session/AppNav';
import { atSessionEnd } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { aChat, chatPayload, messagePayload } from '../server/chatAdapters/testRecords';
import { onRealtime } from './featureHooks';
import { tarnisPusher } from './pusher/tarnisPusher';
import { createTestPushService } from './pusher/testPushService';
import { refreshChatConfig } from './session/chatConfig';
import { openRoom } from './session/openRoom';
import { TarnisRealtimeActions as actions } from './TarnisRealtimeActions';

const { dispatch, getState } = store;
/**
 * The numbers must match the user ID 7 that the test signs in with and the `business_id` 3 in
 * `config`.
 */
const INBOX = 'private-user-inbox-7-business-3';
/**
 * The mocked server returns this object itself, so a test can change a setting and later responses
 * will contain the new value.
 */
const config = { pusher: { key: 'key', cluster: 'eu', business_id: 3 }, chat_settings: {} as object };
const member = { id: 1, user_id: 9, user: { id: 9, name: 'Eve Lee' }, last_read_message_id: 5 };

/**
 * The first pattern that matches the address wins, so the broad `rooms/5` pattern stands after the
 * more specific ones.
 */
const responses: ReadonlyArray<readonly [RegExp, unknown]> = [
  [/pusher\/auth/, { auth: 'key:signature', channel_data: '{"user_id":"7"}' }],
  [/chat\/config/, config],
  [/members/, [member]],
  [/threads/, { threads: [] }],
  [/messages/, { message: messagePayload({ id: 90, body: 'The rest' }) }],
  [/rooms\/5/, { room: chatPayload() }],
];

let service: ReturnType<typeof createTestPushService>;
/** Responses that are held back while the server is slow. */
let waiting: Array<() => void>;
let isSlow: boolean;

beforeEach(() => {
  // Fixes the clock and holds all timers, so time passes only when a test advances it.
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  localStorage.clear();
  AppNav.Set('domain', 'acme.example.com');
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  service = createTestPushService();
  waiting = [];
  isSlow = false;
  vi.stubGlobal('fetch', async (address: string) => {
    // The flag is read when the request starts. A request made while it is true stays pending
    // until its function in `waiting` is called, even if the flag changes later.
    if (isSlow) await new Promise<void>((respond) => waiting.push(respond));
    // An address without a matching pattern gets an empty object.
    const [, body = {}] = responses.find(([path]) => path.test(address)) ?? [];
    // Each request needs its own `Response`, because a body can be read only once.
    return new Response(JSON.stringify(body));
  });
});
afterEach(() => {
  vi.useRealTimers();
});

it('a sign-out removes the user’s data except the list of open chats, and later responses are ignored', async () => {
  dispatch({ type: 'navigation/resetStates' });
  // A snapshot of the signed-out state, against which the state after the sign-out is compared.
  const fresh = getState();
  const reads = vi.fn();
  const stopHook = onRealtime('roomListStale', reads);

  dispatch(setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme.example.com' }));
  dispatch(addChats({ G5: aChat() }));
  service.setMembers('presence-room-5', [8]);
  await dispatch(actions.bootstrap());
  dispatch(openRoom(5));
  // Lets the start-up requests and timers finish while the server is still fast. The inbox must be
  // subscribed before events can be emitted on it.
  await vi.advanceTimersByTimeAsync(3000);
  expect(service.subscriptions).toContain(INBOX);

  isSlow = true;
  // Differs from the settings loaded at the start, so a late config response would visibly change
  // the store if it were accepted.
  config.chat_settings = { file_uploads_enabled: false };
  // The body is omitted, so the text has to come from the `messages` response, which has the same
  // ID 90.
  const message = messagePayload({ id: 90, user_id: 8, body: '', body_omitted: true });
  service.emit(INBOX, 'message:created', message);
  // This message brings its own body and mentions the user with ID 7, who is signed in.
  service.emit(INBOX, 'message:created', { ...message, id: 91, body: '@[Ann](mention:7)', body_omitted: false });
  service.emit(INBOX, 'threads:changed', { room_id: 5, root_id: 77 });
  service.emit('private-room-5', 'message:reactions-counted', { message_id: 90 });
  service.emit('private-business-3-chat-settings', 'settings:updated', { chat_settings: {} });
  dispatch(refreshChatConfig());
  dispatch(actions.resyncChatsAfterReconnect());
  dispatch(openRoom(5));
  await vi.advanceTimersByTimeAsync(100);
  // Messages 90 and 91 are both stored, although the server has not answered yet.
  expect(getState().messages.byId.size).toBe(2);
  // Makes sure that several requests are really pending. Otherwise the check for ignored responses
  // would prove nothing.
  expect(waiting.length).toBeGreaterThan(3);
  expect(tarnisPusher.triggerDelivered(6, 90)).toBe(true);
  expect(tarnisPusher.broadcastPresenceState('idle')).toBe(1);
  service.drop();

  dispatch(AuthActions.logout());
  const left = getState();
  expect(left.tarnisRealtime).toEqual({ ...fresh.tarnisRealtime, connectionState: 'disconnected' });
  reads.mockClear();
  // `splice(0)` empties the list and returns the held requests, which are now all answered after
  // the sign-out.
  for (const respond of waiting.splice(0)) respond();
  // One late message comes through the push service and the next one is dispatched directly, so
  // both ways into the store are tried.
  service.emit(INBOX, 'message:created', { ...message, id: 92 });
  dispatch(actions.messageCreated({ roomId: 5, message: messagePayload() }));
  // Waits until the list of open chats has been written to local storage.
  await vi.advanceTimersByTimeAsync(300);
  // `toBe` compares identity: even a change that led to equal contents would create a new state
  // object and fail here.
  expect(getState()).toBe(left);
  expect(reads).not.toHaveBeenCalled();
  // A timer that survived the sign-out could still act for the user who has left.
  expect(vi.getTimerCount()).toBe(0);
  expect(tarnisPusher.getConnectionState()).toBe('disconnected');

  // The sign-in page resets the store once more. The list of open chats must remain, in case the same user signs in
  // again.
  dispatch({ type: 'navigation/resetStates' });
  expect(getState().chats).toEqual({ ...fresh.chats, openChatIds: ['G5'] });
  expect(getState()).toMatchObject({ messages: fresh.messages, peopleData: fresh.peopleData });
  stopHook();
});

it('if one feature throws an error at the sign-out, the others are still reset', () => {
  const reset = vi.fn();
  // The callback that throws is registered first, so a loop in that order that stopped at the
  // error would not get to `reset`.
  const endings = [
    atSessionEnd(() => {
      throw new Error('broken');
    }),
    atSessionEnd(reset),
  ];
  dispatch(actions.teardown());
  expect(reset).toHaveBeenCalledOnce();
  // `atSessionEnd` returns a function that removes the callback. The second teardown therefore
  // leaves the count at one.
  for (const leave of endings) leave();
  dispatch(actions.teardown());
  expect(reset).toHaveBeenCalledOnce();
});
