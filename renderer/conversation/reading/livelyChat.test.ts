// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import Pusher from 'pusher-js';
import { afterEach, expect, it, vi } from 'vitest';
import type { RoomSeed } from '../../../tenant/CompanySeed';
import { sendMessage } from '../../../tenant/chat/changeMessages';
import { unreadMessages } from '../../../tenant/chat/rooms';
import type { Membership, Person, Room } from '../../../tenant/company/records';
import { MEMORY_HOST, MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapUnsupported } from '../../bootstrap/desktopBootstrapSlice';
import { loadChatNavigationPanelDataAsync } from '../../chats/rooms/loadRoomList';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { historyMessageTypes as types } from '../../foundation/database/historyMessageTypes';
import { KV } from '../../foundation/KV';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import type { Message } from '../../server/chatAdapters/records';
import '../../chats/lifecycle/ChatsActions';
import './joinRealtime';
import { flushRoomRead, markRoomReadAsync } from './readMarking';

const { dispatch, getState } = store;
/**
 * Moves the fake clock and lets promises settle between timers. Requests and pushes make no
 * progress without it.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** Milliseconds between a request and its response. The server handles the request after half of this time. */
let responseMs = 300;
const PUSH_MS = 20;

const channel = (name: string): RoomSeed => ({
  kind: 'channel',
  name,
  members: ['ann', 'ben'],
  messages: [{ from: 'ben', ago: '1h', text: 'Earlier' }],
});

/**
 * Starts a client and a server that share one fake clock. The clock must be faked before the
 * tenant is created, because message times and delays depend on it.
 */
async function signIn() {
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  const tenant = new MemoryTenant({ rooms: [channel('lively'), channel('other')], delayMs: () => PUSH_MS });
  const { company } = tenant;
  const [ann, ben] = [...company.people.values()] as [Person, Person];
  // Reads `responseMs` on each call, so a test can slow down the server after signing in. With 300
  // ms, each of the two waits takes 130 ms, which leaves 20 ms of each half for the tenant's own
  // delay.
  const wait = () => new Promise((resolve) => setTimeout(resolve, responseMs / 2 - PUSH_MS));
  vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
    await wait();
    const response = await tenant.fetch(address, request);
    await wait();
    return response;
  });
  vi.spyOn(Pusher.Runtime, 'createWebSocket').mockImplementation(() => tenant.openSocket() as never);
  localStorage.clear();
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  // Without the focus flag, `markRoomReadAsync` would depend on jsdom's `document.hasFocus()` and
  // could return before it marks anything.
  Object.assign(KV, { isOnFocus: true, isServerDown: false });
  dispatch({ type: 'navigation/resetStates' });
  AppNav.Set('domain', MEMORY_HOST);
  const { access_token: sessionId } = company.sessions.open(ann);
  const person = { sessionId, currentUserId: ann.id, isLoggedIn: true, domain: MEMORY_HOST };
  dispatch(authSliceActions.setCredentials(person));
  dispatch(bootstrapUnsupported());
  // Not awaited, because the response needs the fake clock, which moves only in the `pass` call
  // below. Awaiting it here would block forever.
  void dispatch(loadChatNavigationPanelDataAsync());
  dispatch(TarnisRealtimeActions.bootstrap());
  await pass(4000);
  const [lively, other] = [...company.rooms.values()] as [Room, Room];
  return { company, ann, ben, lively, other };
}

const chatOf = (room: Room) => findChatByRoomId(getState(), room.id);

/**
 * Imitates the message list: marks visible messages as read, and reports this to the server at once when the user opens
 * another chat.
 */
function followOpenChat(): () => void {
  let shown: { roomId?: number | null; count?: number } = {};
  return store.subscribe(() => {
    const chat = getState().chats.byId.get(getState().navigation.selectedChatId);
    // A chat that is still dirty counts as no open chat, so nothing is marked as read until its
    // messages are loaded.
    const now = chat && !chat.isDirty ? { roomId: chat.teamId, count: chat.messageIds.length } : {};
    if (now.roomId === shown.roomId && now.count === shown.count) return;
    const left = shown.roomId;
    // Must be set before the dispatches below. They change the store and call this listener again,
    // which would otherwise see the same difference and repeat them.
    shown = now;
    if (left && left !== now.roomId) dispatch(flushRoomRead(left));
    if (now.count) dispatch(markRoomReadAsync(now.roomId));
  });
}

// The teardown and the 60 seconds run while the clock is still fake, so leftover timers, such as a
// delayed read report, end here and not in the next test.
afterEach(async () => {
  responseMs = 300;
  KV.chatHistoryWorker = null;
  dispatch(TarnisRealtimeActions.teardown());
  await pass(60_000);
  vi.useRealTimers();
});

// Both delays are longer than the 500 ms debounce of `markRoomReadAsync`. So the last message has
// already passed the debounce, and its report is waiting for the 60-second pause to end when the
// user leaves.
it.each([600, 800])(
  'when the user leaves a busy chat %i ms after a message, counts only the messages that arrive afterwards as unread',
  async (sinceLast) => {
    const { company, ann, ben, lively, other } = await signIn();
    const stopFollowing = followOpenChat();
    void dispatch(selectChatId(chatOf(lively)?.id ?? ''));
    await pass(2000);
    const talk = setInterval(() => sendMessage(company, lively, ben, { text: 'Live' }), 1000);
    // The 20th message is sent at 20,000 ms, and the extra 21 ms let its push arrive. The user
    // then leaves 379 ms (for 600) or 179 ms (for 800) before the next message is sent.
    await pass(20_000 + PUSH_MS + 1 + sinceLast);
    const seen = lively.messages.length;
    const leftAt = Date.now();
    void dispatch(selectChatId(chatOf(other)?.id ?? ''));
    await pass(5000);
    clearInterval(talk);
    await pass(5000);
    stopFollowing();
    const after = lively.messages.slice(seen);
    // The request doesn't say which messages were read. So the server also marks messages as read that arrive while the
    // request is on its way. This can't be avoided.
    const unhelped = after.filter(({ createdAt }) => createdAt <= leftAt + responseMs / 2 + PUSH_MS).length;
    const count = unreadMessages(lively, lively.members.get(ann.id) as Membership).length;
    // The client must agree with the server exactly. The limits below then check that the server's
    // own number is right: both next messages come later than 150 + 20 = 170 ms after leaving, so
    // `unhelped` is 0 and all later messages must count.
    expect(chatOf(lively)?.unreadCount).toBe(count);
    expect(count).toBeGreaterThanOrEqual(after.length - unhelped);
    expect(count).toBeLessThanOrEqual(after.length);
  },
);

it('shows the newest messages of a busy chat, even if new messages arrive faster than the server responds', async () => {
  const { company, ben, lively } = await signIn();
  responseMs = 2000;
  /** IDs of the messages that are saved in the local database. */
  let kept: number[] = [];
  const keep = ({ type, payload }: { type: string; payload: { id: string; messages?: Message[] } }) => {
    const ids = payload.messages?.map(({ serverId }) => serverId ?? 0);
    // Imitates the history database: one message type replaces the saved list, and others that
    // carry messages append to it. A message saved twice would therefore appear twice in `kept`.
    if (ids && payload.id === chatOf(lively)?.id) kept = type === types.HISTORY_SET_DATA ? ids : [...kept, ...ids];
  };
  KV.chatHistoryWorker = { postMessage: keep } as never;
  void dispatch(selectChatId(chatOf(lively)?.id ?? ''));
  const talk = setInterval(() => sendMessage(company, lively, ben, { text: 'Live' }), 700);
  // In these 6000 ms, eight messages are sent, at 700 to 5600 ms. At least two arrive during each
  // 2000 ms round trip, so a loaded page is already outdated when it gets here.
  await pass(3 * responseMs);
  clearInterval(talk);
  await pass(PUSH_MS + 1);
  const chat = chatOf(lively);
  const shown = chat?.messageIds.map((key) => getState().messages.byId.get(key)?.serverId);
  const all = lively.messages.map(({ id }) => id);
  // Comparing whole lists also finds gaps, duplicates and a wrong order, both on the screen and in
  // the database.
  expect([chat?.isBottomScroll, shown, kept]).toEqual([false, all, all]);
});
