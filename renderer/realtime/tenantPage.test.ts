// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { tenantForTests } from '../../tenant/testing/tenantForTests';
import '../auth/AuthService';
import { login } from '../auth/actions/signIn';
import '../chats/lifecycle/ChatsActions';
import { loadChatNavigationPanelDataAsync } from '../chats/rooms/loadRoomList';
import { findChatByRoomId } from '../chats/store/findChatByRoomId';
import { KV } from '../foundation/KV';
import { store } from '../foundation/store/store';
import { selectChatId } from '../navigation/selectChatId';
import { toChat } from '../server/chatAdapters/toChat';
import { toMessage } from '../server/chatAdapters/toMessage';
import { chatService } from '../server/chatService/chatService';
import { listMessages } from '../server/chatService/messages';
import { listRooms } from '../server/chatService/rooms';
import { commonActions } from '../server/connectivity/commonActions';
import { pusherState } from './pusher/pusherState';
import { tarnisPusher } from './pusher/tarnisPusher';
import { TarnisRealtimeActions as actions } from './TarnisRealtimeActions';

/**
 * The tests share this tenant, the store and one push connection, and run in order. Each begins
 * with what the previous one has left behind.
 */
const tenant = tenantForTests();
const { dispatch, getState } = store;
/**
 * A function, because the session ID exists only after `login` in `beforeAll`.
 */
const token = () => getState().auth.sessionId;

/** Loads the rooms that a newly opened page would show. */
async function roomsNow() {
  // If the answer is missing, the list is empty. `flatMap` with `?? []` leaves out rooms that
  // `toChat` can't convert.
  const rooms = (await listRooms(token(), { includeNoteToSelf: true }))?.rooms ?? [];
  return rooms.flatMap((room) => toChat(room) ?? []);
}
async function messagesNow(roomId: number) {
  // Reads without marking as read, so that the comparison itself doesn't change the unread counts
  // it is compared with.
  const page = await listMessages(token(), roomId, { limit: 50, markRead: false });
  const { id: chatId, isGroupChat } = findChatByRoomId(getState(), roomId) ?? {};
  return (page?.messages ?? []).flatMap((each) => toMessage(each, { teamId: roomId, chatId, isGroupChat }) ?? []);
}

/**
 * Writes on the server and not through the page, so the page has to learn of the message by
 * itself. Without `to`, the message goes to the person whose room is selected first.
 */
const write = (text: string, to: string | number = 'Robin Hale') =>
  tenant.control.sendMessage({ from: 'Lena Fischer', to, text });
/**
 * A key without a stored message gives undefined, which is why callers use `?.` on the results.
 */
const shown = (roomId: number) =>
  (findChatByRoomId(getState(), roomId)?.messageIds ?? []).map((key) => getState().messages.byId.get(key));
const waitUntil = (check: () => unknown) => vi.waitFor(check, { interval: 20 });

/** ID of the selected room. `other` is the ID of a room that isn't selected. */
let open: number;
let other: number;

/** Waits until the page shows the same rooms and messages as a newly opened page. */
const isUpToDate = () =>
  waitUntil(async () => {
    const rooms = await roomsNow();
    const { chats } = getState();
    // Without this, an empty answer would pass, because the loop below would check nothing.
    expect(rooms.length).toBeGreaterThan(5);
    for (const { id, unreadCount, lastMsgId, teamId } of rooms) {
      expect(chats.byId.get(id)).toMatchObject({ teamId, lastMsgId, ...(teamId !== open && { unreadCount }) });
    }
    const messages = await messagesNow(open);
    // Compares whole lists, so a missing, doubled or misplaced message fails. The texts are
    // compared separately, because an edit keeps the ID.
    expect(shown(open).map((message) => message?.serverId)).toEqual(messages.map(({ serverId }) => serverId));
    expect(shown(open).map((message) => message?.message)).toEqual(messages.map(({ message }) => message));
  });

const select = (roomId: number) => dispatch(selectChatId(findChatByRoomId(getState(), roomId)?.id ?? ''));

/**
 * Checks that the page receives the events of the room's own push channel, because only that channel reports an edited
 * message.
 */
async function hearsOfEdit(roomId: number) {
  // For a room other than `other`, undefined selects the default recipient of `write`.
  const { id } = write('Typo', roomId === other ? other : undefined);
  // The message must be shown before it is edited. Otherwise the page might load the text when it
  // is already corrected, and the test would pass without any event about the edit.
  await waitUntil(() => expect(shown(roomId).at(-1)?.serverId).toBe(id));
  tenant.control.editMessage({ message: id, text: 'No typo' });
  await waitUntil(() => expect(shown(roomId).at(-1)?.message).toBe('No typo'));
}

beforeAll(async () => {
  // The page gets an `ipc` that does nothing: `invoke` gives null, and `on` returns an empty
  // function for unsubscribing.
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  const [account] = tenant.accounts;
  await dispatch(login(new URL(tenant.address).host, account?.email ?? '', account?.password ?? ''));
  // `select` looks up the room in the store, so the rooms must be loaded first.
  await dispatch(loadChatNavigationPanelDataAsync());
  open = write('Good morning').roomId;
  other = (await roomsNow()).find(({ isGroupChat, archived }) => isGroupChat && !archived)?.teamId as number;
  select(open);
  await dispatch(actions.bootstrap());
  // From here on, new messages can arrive as events. The comparison after it makes sure that the
  // tests start from a page that is complete.
  await tarnisPusher.waitForConnected();
  await isUpToDate();
});

// Also removes a mocked failure that a failed test has not used up.
afterEach(() => vi.restoreAllMocks());
afterAll(() => {
  dispatch(actions.teardown());
});

it('shows and counts a message only once, although it arrives on two push channels', async () => {
  const { id } = write('One');
  // This room isn't selected, so `isUpToDate` compares its unread count and would notice a message
  // that was counted twice.
  write('Two', other);
  await waitUntil(() => expect(shown(open).at(-1)?.serverId).toBe(id));
  await isUpToDate();
});

it('receives the events of the selected room', () => hearsOfEdit(open));

it('after a lost connection, shows all messages and edits that the page has missed', async () => {
  // The page must already show this message before the connection drops, so that the later edit
  // concerns a message it holds with the old text.
  const lost = write('Typo');
  await waitUntil(() => expect(shown(open).at(-1)?.serverId).toBe(lost.id));
  tenant.control.dropPushConnections();
  write('Missed');
  write('Missed elsewhere', other);
  tenant.control.editMessage({ message: lost.id, text: 'No typo' });
  await waitUntil(() => expect(tarnisPusher.getConnectionState()).toBe('connected'));
  // This message may arrive as an event while the page is still fetching the missed ones. It must
  // neither hide the gap before it nor appear twice.
  write('Right after');
  // Only the page's next call through `chatService` fails, so it has to read again. `messagesNow`
  // calls the imported function directly and isn't affected.
  vi.spyOn(chatService, 'listMessages').mockRejectedValueOnce(new Error('the first reading fails'));
  await isUpToDate();
});

it('after an outage of the server, shows the whole text of a long message that arrived during the outage', async () => {
  // The previous test has closed the push connection, so this waits until the page receives events again.
  await hearsOfEdit(open);
  dispatch(commonActions.setServerDown());
  // 1000 times 14 characters, less the last space, gives 13,999 characters.
  const long = 'A long story. '.repeat(1000).trim();
  const { id } = write(long);
  // During the outage, the message is shown with an empty text. Waiting for this state proves that
  // the full text was loaded afterwards.
  await waitUntil(() => expect(shown(open).at(-1)).toMatchObject({ serverId: id, message: '' }));
  dispatch(commonActions.setServerUP());
  await isUpToDate();
  expect(shown(open).at(-1)?.message).toBe(long);
});

it('after an outage, receives the events of a room that the user selected during the outage', async () => {
  // Each connection has its own socket ID, so a changed ID shows that the client has connected
  // again.
  const socket = () => pusherState.client?.connection.socket_id;
  const lost = socket();
  dispatch(commonActions.setServerDown());
  tenant.control.dropPushConnections();
  // The connection is back while the page still treats the server as down, so the room is selected
  // in exactly that state.
  await waitUntil(() => expect(socket()).not.toBe(lost));
  write('Missed', other);
  select(other);
  dispatch(commonActions.setServerUP());
  // Set before the checks, so that they compare the messages of the newly selected room.
  open = other;
  await isUpToDate();
  // Equal content could also come from a fresh reading. Only the edit shows that the page now
  // receives the events of this room's channel.
  await hearsOfEdit(other);
});
