/*
 * Builds a signed-in realtime session for tests on top of the app's shared store. The order
 * matters: the clock, the push service and `fetch` are replaced first, then the store is reset and
 * filled, and the pusher starts last, so that its requests and timers already meet the
 * replacements. Tests then act from outside, by emitting push events or calling the handlers that
 * the page registered on the `ipc` stub. What the page does in return collects in arrays that the
 * returned object shares with the stubs, so they keep growing after this function has returned.
 */
import { vi } from 'vitest';
import type { IpcHandler } from '../../../common/bridgeApi';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { aChat } from '../../server/chatAdapters/testRecords';
import { tarnisPusher } from '../pusher/tarnisPusher';
import { createTestPushService } from '../pusher/testPushService';
import { TarnisRealtimeActions } from '../TarnisRealtimeActions';

const CHAT = '/api/v1/chat';
const auth = { auth: 'key:signature', channel_data: '{"user_id":"7"}' };

interface Sent {
  line: string;
  body: Record<string, unknown>;
}

/**
 * Signs in Ann (ID 7), whose chat list contains only room 5. Uses the real store, event handlers and push library,
 * together with a fake push service, server and clock.
 */
export async function startTestSession() {
  // Comes first, so that timers and timestamps created further down already belong to the fake
  // clock.
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  const service = createTestPushService();
  const sent: Sent[] = [];
  const hostMessages: unknown[][] = [];
  const hostHandlers = new Map<string, IpcHandler>();
  /**
   * The server's responses, keyed by method and path. A function is called for each request. Requests without a
   * response fail.
   */
  const responses: Record<string, unknown> = {
    'POST /pusher/auth': auth,
    'POST /presence/heartbeat': {},
    'POST /presence/offline': {},
  };

  localStorage.clear();
  AppNav.Set('domain', 'acme.example.com');
  Object.assign(KV, { isOnFocus: true, isCurrentUserDnd: false, isServerDown: false, unreadChatsCount: 0 });
  const logged: string[] = [];
  const write = (level: string) => (text: unknown) => logged.push(`${level} ${text}`);
  KV.logger = { error: write('error'), warn: write('warn'), info: () => {}, debug: write('debug') };
  KV.api = {
    env: {},
    ipc: {
      send: (...message: unknown[]) => hostMessages.push(message),
      on(channel: string, handler: IpcHandler) {
        hostHandlers.set(channel, handler);
        return () => hostHandlers.delete(channel);
      },
    },
  } as never;
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    // Only the path is kept, without host, prefix or query. For example, a POST to
    // `/api/v1/chat/presence/heartbeat?x=1` is recorded as `POST /presence/heartbeat`.
    const path = new URL(address).pathname.replace(CHAT, '');
    const request = { line: `${method} ${path}`, body: JSON.parse(String(body ?? '{}')) };
    sent.push(request);
    // The batch answer depends on the requested channels, so it is built from the request and
    // can't come from the `responses` table.
    if (path === '/pusher/auth/batch') {
      const names: string[] = request.body.channel_names;
      return Response.json({ auths: Object.fromEntries(names.map((name) => [name, auth])), errors: {} });
    }
    const response = responses[request.line];
    // The result is awaited, so a test can hold a response back with a pending promise, or make
    // the request itself fail with a rejected one.
    const value = await (typeof response === 'function' ? response() : response);
    // Only `undefined` counts as a missing response and gives status 500. An entry of null is
    // answered with status 200 and an empty object.
    return Response.json(value ?? {}, { status: value === undefined ? 500 : 200 });
  });

  store.dispatch({ type: 'navigation/resetStates' });
  const ann = { isLoggedIn: true, sessionId: 't', currentUserId: 7, domain: 'acme.example.com' };
  store.dispatch(authSliceActions.setCredentials(ann));
  store.dispatch(addChats({ G5: aChat({ isDirty: false }) }));
  const closeChat = vi.fn(() => ({ type: 'closed' }));
  const openChat = vi.fn(() => ({ type: 'opened' }));
  const saveLeftRoomDraft = () => ({ type: 'handedBack' });
  lateBound.setChatsActions({ closeChat, openChat, saveLeftRoomDraft } as never);
  lateBound.setTarnisRealtimeActions(TarnisRealtimeActions);
  tarnisPusher.init({
    key: 'key',
    cluster: 'eu',
    sessionId: 't',
    currentUserId: 7,
    currentBusinessId: 3,
    dispatch: store.dispatch,
    batchAuth: true,
  });
  tarnisPusher.subscribeInbox(7, 3);
  tarnisPusher.subscribeRoom(5);
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  // Under the fake clock, delayed work runs only when time is advanced. This lets the connection
  // and the two subscriptions proceed before the caller gets the session.
  await pass(100);

  return {
    service,
    responses,
    hostMessages,
    logged,
    closeChat,
    openChat,
    pass,
    inbox: (event: string, data: object) => service.emit('private-user-inbox-7-business-3', event, data),
    room: (event: string, data: object = {}) => service.emit('private-room-5', event, data),
    // Does nothing if the page has registered no handler for the channel, or has removed it.
    tellPage: (channel: string, ...values: unknown[]) => hostHandlers.get(channel)?.(...values),
    requests: (line: string) => sent.filter((request) => request.line === line).map(({ body }) => body),
    chat: () => store.getState().chats.byId.get('G5'),
    signOut: () => store.dispatch(TarnisRealtimeActions.teardown()),
  };
}

export type TestSession = Awaited<ReturnType<typeof startTestSession>>;
