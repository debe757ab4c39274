import Pusher from 'pusher-js';
import { vi } from 'vitest';
import type { MessageSeed, RoomSeed } from '../../../tenant/CompanySeed';
import { deleteMessage, editMessage, sendMessage } from '../../../tenant/chat/changeMessages';
import { unreadMessages } from '../../../tenant/chat/rooms';
import type { Message, Room } from '../../../tenant/company/records';
import { MEMORY_HOST, MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { randomFrom } from '../../../tenant/testing/randomFrom';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapUnsupported } from '../../bootstrap/desktopBootstrapSlice';
import '../../chats/lifecycle/ChatsActions';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { loadChatNavigationPanelDataAsync } from '../../chats/rooms/loadRoomList';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { KV } from '../../foundation/KV';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import { commonActions } from '../../server/connectivity/commonActions';
import { deleteMessageAsyncTarnis } from '../changes/deleteMessagesAsync';
import { editMessageAsyncTarnis } from '../changes/editMessageAsyncTarnis';
import { openRoomAtMessage } from '../links/openRoomAtMessage';
import { markUnreadAsync } from '../reading/markUnreadAsync';
import { flushRoomRead, markRoomReadAsync } from '../reading/readMarking';
import { jumpToServerMessageInChat } from './jumpToMessage';
import { loadMoreHistoryDataAsync } from './loadHistory';

const { dispatch, getState } = store;

const said = (count: number, from: string[]): MessageSeed[] =>
  Array.from({ length: count }, (_, index) => ({
    from: from[index % from.length] as string,
    ago: `${count - index}h`,
    text: `Said ${index}`,
  }));

const seededRooms: RoomSeed[] = [
  { kind: 'channel', name: 'long', members: ['ann', 'ben'], messages: said(260, ['ben', 'ann', 'ben']) },
  { kind: 'direct', members: ['ben', 'ann'], messages: said(70, ['ann', 'ben']), unread: 3 },
  { kind: 'group', name: 'short', members: ['ann', 'ben'], messages: said(4, ['ben']) },
];

/** What is wrong with what the page holds of a room; nothing when all is well. */
function faultsOf(room: Room, isOpen: boolean): string[] {
  const chat = findChatByRoomId(getState(), room.id);
  if (!chat) return [`no chat of room ${room.id}`];
  const membership = [...room.members.values()].find(({ person }) => person.name === 'Ann') as never;
  const unread = unreadMessages(room, membership).length;
  const last = room.messages.at(-1);
  const faults: string[] = [];
  const check = (name: string, here: unknown, there: unknown) => {
    if (here !== there) faults.push(`${room.name ?? 'direct'}: ${name} is ${here}, on the server ${there}`);
  };
  check('unread', chat.unreadCount, unread);
  check('the last message', Number(chat.lastMsgId?.split('_')[2]), last?.id);
  check('the preview', chat.lastMsgPreview, last?.text);
  // What is to be read again before it shows may be out of date.
  if (!isOpen && chat.isDirty) return faults;
  const shown = chat.messageIds.map((key) => getState().messages.byId.get(key));
  const from = room.messages.findIndex(({ id }) => id === shown[0]?.serverId);
  const there = room.messages.slice(from, from + shown.length);
  const text = (rows: readonly { id: unknown; text: unknown }[]) => rows.map(({ id, text: body }) => `${id} ${body}`);
  const mine = text(shown.map((each) => ({ id: each?.serverId, text: each?.message })));
  const wrong = text(there).findIndex((line, index) => line !== mine[index]);
  check(`message ${wrong} of ${shown.length}`, mine[wrong], text(there)[wrong]);
  check('the count of messages', shown.length, there.length);
  check('dirty', chat.isDirty, false);
  if (!chat.isTopScroll) check('the first message', shown[0]?.serverId, room.messages[0]?.id);
  if (!chat.isBottomScroll) check('the newest message', shown.at(-1)?.serverId, last?.id);
  return faults;
}

/** One person's time with the client, made of the seed alone; gives what is wrong at its end. */
export async function playSession(number: number, log: (line: string) => void = () => {}): Promise<string[]> {
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  const random = randomFrom(number);
  const below = (limit: number) => Math.floor(random() * limit);
  const pick = <Item>(items: readonly Item[]): Item => items[below(items.length)] as Item;
  vi.spyOn(Math, 'random').mockImplementation(random);
  const tenant = new MemoryTenant({ rooms: seededRooms, delayMs: () => 5 + below(pick([20, 100, 800])) });
  const { company } = tenant;
  const [ann, ben] = [...company.people.values()] as [never, never];
  const rooms = [...company.rooms.values()];
  const say = (line: string) => log(`${Date.now() % 10_000_000} ${line}`);
  vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
    const line = `${request.method} ${address.replace(/^.*\/v1|&?tsp=.*$|&(limit|include|threads).*?(?=&|$)/g, '')}`;
    say(`    ${line}`);
    try {
      const answer = await tenant.fetch(address, request);
      say(`      ${answer.status} ${line}`);
      return answer;
    } catch (failure) {
      say(`      FAILED ${line}`);
      throw failure;
    }
  });
  vi.spyOn(Pusher.Runtime, 'createWebSocket').mockImplementation(() => tenant.openSocket());

  localStorage.clear();
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  Object.assign(KV, { isOnFocus: true, isServerDown: false });
  dispatch({ type: 'navigation/resetStates' });
  AppNav.Set('domain', MEMORY_HOST);
  const { access_token: sessionId } = company.sessions.open(ann);
  const currentUserId = (ann as { id: number }).id;
  dispatch(authSliceActions.setCredentials({ sessionId, currentUserId, isLoggedIn: true, domain: MEMORY_HOST }));
  dispatch(bootstrapUnsupported());

  const openRoomId = () => getState().chats.byId.get(getState().navigation.selectedChatId)?.teamId;
  // What the list does about an open chat whose end shows.
  let marked = '';
  let shownRoom: number | null | undefined;
  const stopWatching = store.subscribe(() => {
    const chat = getState().chats.byId.get(getState().navigation.selectedChatId);
    if (chat?.teamId !== shownRoom) {
      const left = shownRoom;
      shownRoom = chat?.teamId;
      dispatch(flushRoomRead(left));
    }
    if (!chat?.messageIds.length || chat.isBottomScroll) return;
    if (chat.isShowNewMessageText) dispatch(updateChat({ id: chat.id, isShowNewMessageText: false }));
    const shows = `${chat.id} ${chat.messageIds.length}`;
    if (shows === marked) return;
    marked = shows;
    dispatch(markRoomReadAsync(chat.teamId));
  });
  const open = (room: Room) => {
    say(`  opens ${room.id}`);
    dispatch(selectChatId(findChatByRoomId(getState(), room.id)?.id ?? ''));
  };
  const focus = (isOnFocus: boolean) => {
    KV.isOnFocus = isOnFocus;
    dispatch((isOnFocus ? markRoomReadAsync : flushRoomRead)(openRoomId()));
  };
  const anyMessage = (room: Room): Message | undefined =>
    random() < 0.7 ? room.messages.at(-1 - below(8)) : room.messages[below(room.messages.length)];
  const write = (count: number, room = pick(rooms)) => {
    for (let left = count; left > 0; left -= 1) sendMessage(company, room, ben, { text: `New ${below(1000)}` });
  };

  const actions: Record<string, () => unknown> = {
    writes: () => write(1 + below(3)),
    'writes again': () => write(1),
    'writes a lot': () => write(40 + below(80)),
    edits() {
      const message = anyMessage(pick(rooms));
      if (message) editMessage(company, message, `Edited ${below(1000)}`);
    },
    deletes() {
      const message = anyMessage(pick(rooms));
      if (message) deleteMessage(company, message);
    },
    clicks: () => open(pick(rooms)),
    'clicks again': () => open(pick(rooms)),
    'scrolls up': () => dispatch(loadMoreHistoryDataAsync()),
    'scrolls down': () => dispatch(loadMoreHistoryDataAsync(true)),
    jumps() {
      const { chats, navigation } = getState();
      const room = rooms.find(({ id }) => id === chats.byId.get(navigation.selectedChatId)?.teamId);
      const message = room && anyMessage(room);
      if (message) dispatch(jumpToServerMessageInChat(navigation.selectedChatId, message.id));
    },
    'follows a link'() {
      const room = pick(rooms);
      dispatch(openRoomAtMessage({ roomId: room.id, messageId: anyMessage(room)?.id, logTag: '' }));
    },
    'marks unread'() {
      const room = pick(rooms);
      const message = room.messages.findLast(({ author }) => author === ben);
      if (message) dispatch(markUnreadAsync({ roomId: room.id, serverId: message.id }));
    },
    'edits own'() {
      const { chats, messages, navigation } = getState();
      const key = pick(chats.byId.get(navigation.selectedChatId)?.messageIds.slice(-6) ?? []);
      if (messages.byId.get(key)?.userId !== currentUserId) return;
      dispatch(editMessageAsyncTarnis({ messageId: key, roomId: openRoomId() as number, body: `Mine ${below(1000)}` }));
    },
    'deletes own'() {
      const { chats, messages, navigation } = getState();
      const key = pick(chats.byId.get(navigation.selectedChatId)?.messageIds.slice(-6) ?? []);
      if (messages.byId.get(key)?.userId !== currentUserId) return;
      dispatch(deleteMessageAsyncTarnis({ messageId: key, roomId: openRoomId() as number }));
    },
    'looks away': () => focus(false),
    'looks back': () => focus(true),
    'loses the push connection': () => tenant.dropPushConnections(),
    'loses the network'() {
      tenant.isReachable = false;
      tenant.dropPushConnections();
    },
    'has the network back'() {
      tenant.isReachable = true;
    },
    'marks the server down': () => dispatch(commonActions.setServerDown()),
    'marks the server up': () => dispatch(commonActions.setServerUP()),
  };

  try {
    await startPage();
    for (let left = 10 + below(pick([10, 25, 80])); left > 0; left -= 1) {
      const [name, act] = pick(Object.entries(actions));
      say(name);
      act();
      await vi.advanceTimersByTimeAsync(below(pick([10, 50, 200, 200, 3000])));
    }
    tenant.isReachable = true;
    dispatch(commonActions.setServerUP());
    focus(true);
    await vi.advanceTimersByTimeAsync(90_000);
    const faults = rooms.flatMap((room) => faultsOf(room, room.id === openRoomId()));
    for (const room of faults.length > 0 ? [] : rooms) {
      open(room);
      await vi.advanceTimersByTimeAsync(8_000);
      faults.push(...faultsOf(room, true).map((fault) => `opened, ${fault}`));
    }
    return faults;
  } finally {
    stopWatching();
    dispatch(TarnisRealtimeActions.teardown());
    await vi.advanceTimersByTimeAsync(2_000);
    vi.useRealTimers();
  }

  async function startPage() {
    const loading = dispatch(loadChatNavigationPanelDataAsync());
    dispatch(TarnisRealtimeActions.bootstrap());
    await vi.advanceTimersByTimeAsync(4_000);
    await loading;
  }
}
