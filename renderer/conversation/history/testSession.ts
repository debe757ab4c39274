/*
 * Plays one user's random session through the renderer's real store and thunks, then compares what
 * the app holds with the in-memory server. The stubbed `fetch` and Pusher's sockets both lead to
 * one `MemoryTenant`, while actions of other people change its `company` directly. A store
 * subscriber stands in for the rendered message list and marks rooms as read. Differences collect
 * in one list of faults: some are noted during play, the rest after the failures have been lifted
 * and the clock has run on. Sessions share the store, `KV` and `localStorage`, so they must run
 * one after another.
 */
import Pusher from 'pusher-js';
import { vi } from 'vitest';
import type { MessageSeed, RoomSeed } from '../../../tenant/CompanySeed';
import {
  addReaction,
  deleteMessage,
  editMessage,
  removeReaction,
  sendMessage,
} from '../../../tenant/chat/changeMessages';
import { unreadMessages } from '../../../tenant/chat/rooms';
import type { Message, Room } from '../../../tenant/company/records';
import { MEMORY_HOST, MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { randomFrom } from '../../../tenant/testing/randomFrom';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapUnsupported } from '../../bootstrap/desktopBootstrapSlice';
import '../../chats/lifecycle/ChatsActions';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { loadChatNavigationPanelDataAsync } from '../../chats/rooms/loadRoomList';
import { subscribeHoveredRoom } from '../../chats/rows/subscribeHoveredRoom';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { serverIdOfKey } from '../../chats/store/messageKeys';
import { sendWritten } from '../../composer/send/sendWritten';
import { KV } from '../../foundation/KV';
import { AppNav } from '../../foundation/session/AppNav';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import type { Reaction } from '../../server/chatAdapters/records';
import { commonActions } from '../../server/connectivity/commonActions';
import { openThreadPanel } from '../../threads/openThreadPanel';
import {
  deleteThreadMessageAsync,
  editThreadMessageAsync,
  toggleThreadReactionAsync,
} from '../../threads/threadMessageThunks';
import '../../threads/joinRealtime';
import { deleteMessageAsyncTarnis } from '../changes/deleteMessagesAsync';
import { editMessageAsyncTarnis } from '../changes/editMessageAsyncTarnis';
import { openRoomAtMessage } from '../links/openRoomAtMessage';
import { hasReacted } from '../reactions/hasReacted';
import { addReactionAsyncTarnis, removeReactionAsyncTarnis } from '../reactions/messageReactions';
import '../reading/joinRealtime';
import { newestLoadedServerId } from '../reading/hasNewest';
import { markAllConvsAsRead } from '../reading/markConversationsRead';
import { markUnreadAsync } from '../reading/markUnreadAsync';
import { flushRoomRead, markRoomReadAsync } from '../reading/readMarking';
import { jumpToServerMessageInChat } from './jumpToMessage';
import { loadMoreHistoryDataAsync, refreshChatHistory } from './loadHistory';
import { joinedKeys } from './loadPageIntoChat';

/**
 * The store outlives a session. `simulateSession` therefore resets the navigation and signs in
 * anew at its start, because it doesn't get an empty store.
 */
const { dispatch, getState } = store;

/**
 * Index 0 is the oldest: a count of 4 gives ages of 4h, 3h, 2h and 1h. Authors rotate through
 * `from`, so `['ben', 'ann', 'ben']` lets Ben write two of three. `threadRoots` finds these
 * messages by the prefix `Said `, so it must stay the same in both places.
 */
const said = (count: number, from: string[]): MessageSeed[] =>
  Array.from({ length: count }, (_, index) => ({
    from: from[index % from.length] as string,
    ago: `${count - index}h`,
    text: `Said ${index}`,
  }));

/**
 * With pages of 50, the rooms need several pages, two pages and one page. The order matters,
 * because the thread actions use `rooms[0]` and need its many messages. The direct room has no
 * name, which is why faults call it `direct`.
 */
const seededRooms: RoomSeed[] = [
  { kind: 'channel', name: 'long', members: ['ann', 'ben'], messages: said(260, ['ben', 'ann', 'ben']) },
  { kind: 'direct', members: ['ben', 'ann'], messages: said(70, ['ann', 'ben']), unread: 3 },
  { kind: 'group', name: 'short', members: ['ann', 'ben'], messages: said(4, ['ben']) },
];

/** Number of messages in a page. */
const PAGE = 50;

/** Returns the messages that are unread for Ann, the user of this test, according to the server. */
const unreadOf = (room: Room) =>
  unreadMessages(room, [...room.members.values()].find(({ person }) => person.name === 'Ann') as never);

/** Compares a room in the app with the same room on the server, and returns the differences. */
function faultsOf(room: Room, isOpen: boolean): string[] {
  // Without a chat there is nothing to compare, so this is then the only fault of the room.
  const chat = findChatByRoomId(getState(), room.id);
  if (!chat) return [`no chat of room ${room.id}`];
  const unread = unreadOf(room).length;
  // Replies that exist only in a thread don't belong to the room's message list. They are compared
  // in `threadFaults`.
  const messages = room.messages.filter(({ threadOnly }) => !threadOnly);
  const last = messages.at(-1);
  const faults: string[] = [];
  // Compares with `!==`, so both sides must have the same type. That is why the ID below is
  // converted to a number.
  const check = (name: string, here: unknown, there: unknown) => {
    if (here !== there) faults.push(`${room.name ?? 'direct'}: ${name} is ${here}, on the server ${there}`);
  };
  check('unread', chat.unreadCount, unread);
  // The third part of the key is the server's ID, so a key of the form `a_b_57` gives 57. A
  // missing key gives NaN, which equals nothing and is thus reported.
  check('the last message', Number(chat.lastMsgId?.split('_')[2]), last?.id);
  check('the preview', chat.lastMsgPreview, last?.text);
  // A chat that isn't open may be outdated, because it is loaded again when the user opens it.
  if (!isOpen && chat.isDirty) return faults;
  // Messages that could not be sent exist only in the app, so they are not compared.
  const loaded = joinedKeys(getState(), chat).map((key) => getState().messages.byId.get(key));
  const shown = loaded.filter((message) => !message?.isSendFailed);
  // The app may hold only a section of the room, so the server's list is cut to match. If the
  // first loaded message is at position 210 and 50 are loaded, they are compared with positions
  // 210 to 259.
  const from = messages.findIndex(({ id }) => id === shown[0]?.serverId);
  const there = messages.slice(from, from + shown.length);
  // ID, text and reactions become one line per message, so that a single comparison covers all
  // three.
  const mine = shown.map((each) => `${each?.serverId} ${each?.message} ${reactionsOf(pairs(each?.reactions ?? []))}`);
  const theirs = there.map((each) => `${each.id} ${each.text} ${reactionsOf(each.reactions)}`);
  // Gives -1 if no line differs. Both lookups below are then undefined, and the check passes.
  // Surplus messages in the app aren't found here, because only the server's lines are searched.
  // The check of the count finds those.
  const wrong = theirs.findIndex((line, index) => line !== mine[index]);
  check(`message ${wrong} of ${shown.length}`, mine[wrong], theirs[wrong]);
  check('the count of messages', shown.length, there.length);
  check('dirty', chat.isDirty, false);
  // When the chat offers no older messages, its first one must be the first of the room. The next
  // line applies the same rule to the newest end.
  if (!chat.isTopScroll) check('the first message', shown[0]?.serverId, messages[0]?.id);
  if (!chat.isBottomScroll) check('the newest message', shown.at(-1)?.serverId, last?.id);
  return faults;
}

/** Milliseconds within which the client must know of a new message, from a push event or a request. */
const HEARD_AFTER_MS = 3000;

/** Finds messages that the client marks as read although the user has never seen them. */
function unseenFaults(rooms: readonly Room[], address: string, shownUpTo: ReadonlyMap<number, number>): string[] {
  // The slash after the ID keeps room 1 from matching an address with `/rooms/12/`.
  const room = rooms.find(({ id }) => address.includes(`/rooms/${id}/`));
  const last = serverIdOfKey(findChatByRoomId(getState(), room?.id)?.lastMsgId) ?? 0;
  if (!room) return [];
  const shown = shownUpTo.get(room.id) ?? 0;
  // A message counts only if the app must know of it: its ID isn't above the last one known to the
  // app, or it is older than three seconds. One that was written two seconds ago and hasn't been
  // announced yet is no fault.
  const isHeard = ({ id, createdAt }: Message) => id <= last || createdAt < Date.now() - HEARD_AFTER_MS;
  const unseen = unreadOf(room).find((message) => message.id > shown && isHeard(message));
  return unseen ? [`${room.name ?? 'direct'} was marked read without its message ${unseen.id}`] : [];
}

/**
 * Makes the order irrelevant, because app and server may list reactions differently. A 👍 from
 * users 2 and 1 becomes `👍1+2` on both sides. `toSorted` copies, so the lists in the store and on
 * the server stay as they are.
 */
const reactionsOf = (reactions: Iterable<readonly [string, readonly number[]]>) =>
  [...reactions]
    .map(([emoji, people]) => `${emoji}${people.toSorted().join('+')}`)
    .sort()
    .join(' ');

/**
 * Compares the open thread panel with its root message on the server. A closed or failed panel has
 * nothing to compare, but one whose root no longer exists is a fault.
 */
function threadFaults(rooms: readonly Room[]): string[] {
  const { panel } = getState().threads;
  const root = rooms.flatMap(({ messages }) => messages).find(({ id }) => id === panel?.rootServerId);
  if (!panel || panel.status === 'failed') return [];
  if (!root) return [`thread: ${panel.rootServerId} is gone on the server`];
  const here = panel.replies.map((each) => `${each.serverId} ${each.message} ${reactionsOf(pairs(each.reactions))}`);
  const there = root.replies.map((each) => `${each.id} ${each.text} ${reactionsOf(each.reactions)}`);
  const wrong = there.findIndex((line, index) => line !== here[index]);
  if (wrong >= 0) return [`thread: reply ${wrong} is ${here[wrong]}, on the server ${there[wrong]}`];
  // The search above misses surplus replies in the app, so the lengths are compared too. The
  // panel's own `replyCount` must also agree with the server.
  return here.length === there.length && panel.replyCount === there.length
    ? []
    : [`thread: ${here.length} replies of ${panel.replyCount}, on the server ${there.length}`];
}

/**
 * Brings the app's reaction records into the form of key and user IDs that `reactionsOf` also gets
 * from the server.
 */
const pairs = (reactions: readonly Reaction[]) => reactions.map(({ key, user_ids }) => [key, user_ids] as const);

/**
 * Plays random user actions, network failures and messages from others against a mock server. The seed `number`
 * determines all of them. Returns the differences between app and server.
 */
export async function simulateSession(number: number, log: (line: string) => void = () => {}): Promise<string[]> {
  // The clock must be replaced before anything starts a timer. With a fixed start time, a seed
  // gives the same ages and log times in each run.
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  const random = randomFrom(number);
  // Returns a whole number from 0 to `limit - 1`. Each call uses up a random number, so an added
  // or removed call changes what a seed plays from there on.
  const below = (limit: number) => Math.floor(random() * limit);
  // An empty list gives undefined in spite of the cast. Callers whose list can be empty have to
  // check the result.
  const pick = <Item>(items: readonly Item[]): Item => items[below(items.length)] as Item;
  // The app's own random values come from the same generator. Otherwise a seed couldn't be
  // repeated.
  vi.spyOn(Math, 'random').mockImplementation(random);
  // Picks a limit first and then a delay below it, which gives 5 to 24, 5 to 104 or 5 to 804 ms.
  // Short delays are therefore more frequent than long ones.
  const tenant = new MemoryTenant({ rooms: seededRooms, delayMs: () => 5 + below(pick([20, 100, 800])) });
  const { company } = tenant;
  const [ann, ben] = [...company.people.values()] as [never, never];
  const rooms = [...company.rooms.values()];
  const say = (line: string) => log(`${Date.now() % 10_000_000} ${line}`);
  /**
   * Errors for the next requests: `refusals` for loading messages, `mishaps` for changing them, and `refusedMarks` for
   * marking a room as read.
   */
  let refusals: number[] = [];
  // A number rejects the request with that status before the server sees it. `lost` lets the
  // server carry it out and then loses the answer, so the app can't know whether its change was
  // made.
  let mishaps: ('lost' | number)[] = [];
  let refusedMarks: number[] = [];
  const faults: string[] = [];
  /** Bodies of the requests that the server last rejected with status 429. The app must send them again. */
  const putOff = new Set<string>();
  /** The newest message that the user has seen in each room, keyed by room ID. */
  const shownUpTo = new Map<number, number>();
  vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
    const line = `${request.method} ${address.replace(/^.*\/v1|&?tsp=.*$|&(limit|include|threads).*?(?=&|$)/g, '')}`;
    say(`    ${line}`);
    try {
      const { pathname } = new URL(address);
      const isMark = pathname.endsWith('/mark_read');
      const isReading = request.method === 'GET';
      const ofMessages = isReading ? refusals : mishaps;
      const failures = isMark ? refusedMarks : ofMessages;
      // Only requests for messages and read marks use up an entry, one for each request. Others,
      // such as the room list, pass without a planned failure.
      const mishap = /\/(?:messages|mark_read)/.test(pathname) ? failures.shift() : undefined;
      // A body leaves the set as soon as it is sent again without status 429. What remains was
      // rejected as too early and not successfully repeated, which `correct` relies on.
      if (mishap === 429) putOff.add(String(request.body));
      else putOff.delete(String(request.body));
      // Must run before the request reaches the server. Afterwards the messages would count as
      // read there, and none would be found.
      if (isMark) faults.push(...unseenFaults(rooms, address, shownUpTo));
      const response = typeof mishap === 'number' ? await tenant.refuse(mishap) : await tenant.fetch(address, request);
      // Thrown only after `tenant.fetch` has finished, so the change exists on the server although
      // the app sees a network error.
      if (mishap === 'lost') throw new TypeError('Failed to fetch');
      say(`      ${response.status} ${line}`);
      return response;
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
  const currentUserId = (ann as { id: number }).id;
  // Opens a new server session each time, for the same user. The room list isn't awaited: the
  // first sign-in gets four seconds of fake time for it, while after a later one further actions
  // may come before it has loaded.
  const signIn = () => {
    const { access_token: sessionId } = company.sessions.open(ann);
    dispatch(authSliceActions.setCredentials({ sessionId, currentUserId, isLoggedIn: true, domain: MEMORY_HOST }));
    dispatch(bootstrapUnsupported());
    void dispatch(loadChatNavigationPanelDataAsync());
    dispatch(TarnisRealtimeActions.bootstrap());
  };

  const openRoomId = () => getState().chats.byId.get(getState().navigation.selectedChatId)?.teamId;
  /** Returns the open chat if its newest messages are loaded. */
  const chatAtEnd = () => {
    const chat = getState().chats.byId.get(getState().navigation.selectedChatId);
    return chat && chat.messageIds.length > 0 && !chat.isBottomScroll && !chat.isDirty ? chat : undefined;
  };
  // Without focus the user sees nothing, so nothing is noted. The value never falls: if message 40
  // was seen and is then deleted, 40 stays even though the newest loaded one is now 38.
  const noteShown = () => {
    const roomId = chatAtEnd()?.teamId;
    if (!roomId || !KV.isOnFocus) return;
    shownUpTo.set(roomId, Math.max(newestLoadedServerId(getState(), roomId) ?? 0, shownUpTo.get(roomId) ?? 0));
  };
  // The message list isn't rendered here, so this code marks messages as read in its place.
  let marked = '';
  let shownRoom: number | null | undefined;
  // Dispatching in here calls this function again before the outer call goes on. `shownRoom` and
  // `marked` are therefore set before the dispatch that depends on them. In the reverse order, the
  // inner call would find the old value and dispatch again without end.
  const stopWatching = store.subscribe(() => {
    noteShown();
    const chat = chatAtEnd();
    if (chat?.teamId !== shownRoom) {
      const left = shownRoom;
      shownRoom = chat?.teamId;
      dispatch(flushRoomRead(left));
    }
    if (chat?.isShowNewMessageText) dispatch(updateChat({ id: chat.id, isShowNewMessageText: false }));
    // The count is part of the key, so a change in the number of loaded messages marks the room
    // again. The key is empty while no chat is at its end, so returning to the same chat also
    // marks it.
    const shows = chat ? `${chat.id} ${chat.messageIds.length}` : '';
    if (shows === marked) return;
    marked = shows;
    if (chat) dispatch(markRoomReadAsync(chat.teamId));
  });
  /** Imitates a click, which also gives the window the focus. */
  const click = () => {
    if (!KV.isOnFocus) focus(true);
  };
  const open = (room: Room) => {
    say(`  opens ${room.id}`);
    click();
    dispatch(selectChatId(findChatByRoomId(getState(), room.id)?.id ?? ''));
  };
  // The flag is set first, because `noteShown` reads it. Gaining the focus marks the open room as
  // read, and losing it flushes what is pending.
  const focus = (isOnFocus: boolean) => {
    KV.isOnFocus = isOnFocus;
    noteShown();
    dispatch((isOnFocus ? markRoomReadAsync : flushRoomRead)(openRoomId()));
  };
  // Prefers the last eight messages, so that actions often meet in the same place. In a room with
  // four messages, `at(-6)` gives undefined, so callers have to check.
  const anyMessage = (room: Room): Message | undefined =>
    random() < 0.7 ? room.messages.at(-1 - below(8)) : pick(room.messages);
  // Limited to two messages, so that the user and others often work on the same thread. An edited
  // message loses its prefix and is no longer chosen.
  const threadRoots = (room: Room) => room.messages.filter(({ text }) => text.startsWith('Said ')).slice(-2);
  const ownKey = () => {
    const { chats, messages, navigation } = getState();
    const keys = chats.byId.get(navigation.selectedChatId)?.messageIds.slice(-6) ?? [];
    return pick(keys.filter((key) => messages.byId.get(key)?.userId === currentUserId));
  };
  /** Texts that the user has sent in the open chat. They must stay visible. */
  let written: string[] = [];
  const textsOf = (messages: readonly (string | undefined)[]) => written.filter((text) => messages.includes(text));
  // Only texts that the server still has are expected. One that is still on its way, or that
  // somebody deleted, is not missed.
  const noteVanished = () => {
    const { chats, messages, navigation } = getState();
    const chat = chats.byId.get(navigation.selectedChatId);
    const room = rooms.find(({ id }) => id === chat?.teamId);
    const loaded = chat?.messageIds.map((key) => messages.byId.get(key)) ?? [];
    // Messages without a server ID are skipped, because they can't be placed in the server's
    // order. If only the newest 20 are loaded, the limit below still reaches back to the fiftieth
    // newest.
    const oldest = loaded.find((message) => message?.serverId)?.serverId ?? 0;
    // ID of the oldest message that must be loaded. Older ones are loaded when the user scrolls up.
    const from = chat?.isTopScroll ? Math.min(oldest, room?.messages.at(-PAGE)?.id ?? 0) : 0;
    const there = textsOf(room?.messages.flatMap(({ id, text }) => (id < from ? [] : text)) ?? []);
    const shown = textsOf(loaded.map((message) => message?.message));
    for (const text of there) if (!shown.includes(text)) faults.push(`${text} has vanished from ${chat?.id}`);
  };
  // The default room is picked once per call, so all messages of a call go to the same room.
  // `writes a lot` passes 40 to 119, which can be more than one page.
  const write = (count: number, room = pick(rooms)) => {
    for (let left = count; left > 0; left -= 1) sendMessage(company, room, ben, { text: `New ${below(1000)}` });
  };

  // Edits a message and reports a fault if the app gave up while the server's last answer was 429.
  // A 429 followed by a 503 is no fault, because the second attempt removes the body from
  // `putOff`. A message without a server ID can't be edited yet. Signing out during the request
  // also excuses giving up.
  const correct = async (messageId: string, text: string) => {
    const body = `${text} ${below(1000)}`;
    if (!getState().messages.byId.get(messageId)?.serverId) return;
    const stillSignedIn = whileSignedIn(getState);
    const isTaken = await dispatch(editMessageAsyncTarnis({ messageId, roomId: openRoomId() as number, body }));
    const isPutOff = [...putOff].some((sent) => sent.includes(body));
    if (!isTaken && isPutOff && stillSignedIn()) faults.push(`${body} was given up, since the server was busy`);
  };

  // Each entry is equally likely, so `writes again` and `clicks again` raise the share of these
  // actions. The names have an effect: the loop below matches them to decide when to drop the
  // expected texts. Adding or removing an entry changes what each seed plays.
  const actions: Record<string, () => unknown> = {
    writes: () => write(1 + below(3)),
    'writes again': () => write(1),
    // The number in the text makes it practically unique, which `noteVanished` needs because it
    // compares texts. If the newest messages weren't loaded before sending, the history is
    // refreshed as well.
    sends() {
      const { chats, navigation } = getState();
      const { id: chatId, teamId, isGroupChat, isBottomScroll } = chats.byId.get(navigation.selectedChatId) ?? {};
      if (!chatId || !teamId) return;
      const message = `Sent ${below(1_000_000)}`;
      written.push(message);
      dispatch(sendWritten({ fromUserId: currentUserId, chatId, teamId, isGroupChat, message, items: [] }));
      if (isBottomScroll) dispatch(refreshChatHistory());
    },
    'writes a lot': () => write(40 + below(80)),
    // Changes the server's data without going through `fetch`, so the app can learn of it only
    // from a push event or a later request.
    edits() {
      const message = anyMessage(pick(rooms));
      if (message) editMessage(company, message, `Edited ${below(1000)}`);
    },
    deletes() {
      const message = anyMessage(pick(rooms));
      if (message) deleteMessage(company, message);
    },
    points() {
      const chat = findChatByRoomId(getState(), pick(rooms).id);
      if (chat) subscribeHoveredRoom(chat);
    },
    clicks: () => open(pick(rooms)),
    'clicks again': () => open(pick(rooms)),
    'scrolls up': () => dispatch(loadMoreHistoryDataAsync()),
    'scrolls down': () => dispatch(loadMoreHistoryDataAsync(true)),
    // The message comes from the server's list, so it may lie far outside what is loaded.
    jumps() {
      const { chats, navigation } = getState();
      const room = rooms.find(({ id }) => id === chats.byId.get(navigation.selectedChatId)?.teamId);
      const message = room && anyMessage(room);
      if (message) dispatch(jumpToServerMessageInChat(navigation.selectedChatId, message.id));
    },
    'follows a link'() {
      const room = pick(rooms);
      click();
      dispatch(openRoomAtMessage({ roomId: room.id, messageId: anyMessage(room)?.id, logTag: '' }));
    },
    'marks unread'() {
      const room = pick(rooms);
      const message = room.messages.findLast(({ author, threadOnly }) => author === ben && !threadOnly);
      if (message) dispatch(markUnreadAsync({ roomId: room.id, serverId: message.id }));
    },
    'edits own': () => correct(ownKey(), 'Mine'),
    'deletes own'() {
      const key = ownKey();
      if (key) dispatch(deleteMessageAsyncTarnis({ messageId: key, roomId: openRoomId() as number }));
    },
    'is refused a reading'() {
      refusals = Array.from({ length: 1 + below(5) }, () => pick([429, 500, 503]));
    },
    'corrects twice'() {
      // The first edit isn't awaited, so the second starts while it is running. Both use the same
      // key, and app and server must agree on the text in the end.
      const key = ownKey();
      for (const text of ['Once', 'Twice']) correct(key, text);
    },
    reacts() {
      const { chats, navigation } = getState();
      const messageId = pick(chats.byId.get(navigation.selectedChatId)?.messageIds.slice(-6) ?? []);
      const reaction = pick(['👍', '🎉']);
      const request = { messageId, reaction, userId: currentUserId, roomId: openRoomId() as number };
      // Each click adds the reaction, or removes it if the user has already given it.
      for (let clicks = 1 + below(3); clicks > 0; clicks -= 1) {
        // Read again for each click, because the click before may have changed the reactions in
        // the store.
        const isMine = hasReacted(getState().messages.byId.get(messageId)?.reactions ?? [], reaction, currentUserId);
        if (messageId) dispatch((isMine ? removeReactionAsyncTarnis : addReactionAsyncTarnis)(request));
      }
    },
    'somebody reacts'() {
      const message = anyMessage(pick(rooms));
      if (message) (random() < 0.6 ? addReaction : removeReaction)(company, message, ben, pick(['👍', '🎉']));
    },
    'opens a thread'() {
      const room = rooms[0] as Room;
      const chatId = findChatByRoomId(getState(), room.id)?.id ?? '';
      if (getState().navigation.selectedChatId !== chatId) return;
      const root = threadRoots(room)[below(2)];
      if (root) dispatch(openThreadPanel({ chatId, roomId: room.id, messageServerId: root.id }));
    },
    'somebody replies'() {
      // Ann writes some of these replies directly on the server, which gives `changes a reply`
      // something of her own to change.
      const root = threadRoots(rooms[0] as Room)[below(2)];
      const draft = { text: `Reply ${below(1000)}`, parent: root, inThread: true, threadOnly: true };
      if (root) sendMessage(company, rooms[0] as Room, pick([ann, ben]), draft);
    },
    'somebody changes a reply'() {
      const reply = pick(threadRoots(rooms[0] as Room)[0]?.replies ?? []);
      if (reply) random() < 0.5 ? deleteMessage(company, reply) : editMessage(company, reply, `Edited ${below(1000)}`);
    },
    'changes a reply'() {
      const reply = pick(getState().threads.panel?.replies.filter(({ userId }) => userId === currentUserId) ?? []);
      const { roomId = 0 } = getState().threads.panel ?? {};
      const serverId = reply?.serverId;
      if (!serverId) return;
      const change = below(3);
      if (change === 0) dispatch(deleteThreadMessageAsync({ serverId }));
      else if (change === 1) dispatch(toggleThreadReactionAsync({ serverId, emoji: '👍' }));
      else dispatch(editThreadMessageAsync({ roomId, serverId, body: `Mine ${below(1000)}` }));
    },
    'has a change go wrong'() {
      // `lost` is listed twice and so has a chance of two in five for each entry.
      mishaps = Array.from({ length: 1 + below(3) }, () => pick(['lost', 'lost', 403, 429, 503]));
    },
    'marks all read': () => dispatch(markAllConvsAsRead()),
    'signs out and in again'() {
      // Goes ahead in only about three of ten cases, because signing in again discards much of
      // what the session has built up.
      if (random() < 0.7) return;
      dispatch(TarnisRealtimeActions.teardown());
      dispatch({ type: 'navigation/resetStates' });
      signIn();
    },
    'looks away': () => focus(false),
    'looks back': () => focus(true),
    'loses the push connection': () => tenant.dropPushConnections(),
    'finds the server busy after a loss'() {
      // The refusals are in place before the connection drops, so they meet the requests that
      // follow the reconnection.
      actions['is refused a reading']?.();
      tenant.dropPushConnections();
    },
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
    signIn();
    await vi.advanceTimersByTimeAsync(4_000);
    // Plays 10 to 19, 10 to 34 or 10 to 89 actions, depending on the limit picked.
    for (let left = 10 + below(pick([10, 25, 80])); left > 0; left -= 1) {
      const [name, act] = pick(Object.entries(actions));
      say(name);
      // These actions can hide or change the user's messages, so the test no longer expects the earlier texts.
      if (/clicks|jumps|link|own|corrects|signs/.test(name)) written = [];
      // Not awaited, because answers arrive only as the fake clock moves. The pauses are often
      // shorter than a request, so actions overlap with answers to earlier ones.
      act();
      await vi.advanceTimersByTimeAsync(below(pick([10, 50, 200, 200, 3000])));
      noteVanished();
    }
    // From here on only one failure remains. The 90 seconds below give retries with growing delays
    // time to finish before the comparison.
    tenant.isReachable = true;
    refusals = [];
    // The first attempt to mark a room as read fails. The app must try again, even if the user never returns to the
    // room.
    refusedMarks = [pick([429, 503])];
    mishaps = [];
    dispatch(commonActions.setServerUP());
    focus(true);
    await vi.advanceTimersByTimeAsync(90_000);
    refusedMarks = [];
    faults.push(...rooms.flatMap((room) => faultsOf(room, room.id === openRoomId())), ...threadFaults(rooms));
    // The list is chosen once, before the loop: a fault in the first room doesn't keep the others
    // from being opened. Opening takes away the excuse of being outdated, so each room is now
    // compared in full.
    for (const room of faults.length > 0 ? [] : rooms) {
      open(room);
      await vi.advanceTimersByTimeAsync(8_000);
      faults.push(...faultsOf(room, true).map((fault) => `opened, ${fault}`));
    }
    return faults;
  } finally {
    // Stopped before the teardown, so that the changes it makes no longer mark rooms as read. The
    // two seconds let remaining timers run on the fake clock before the real one returns.
    stopWatching();
    dispatch(TarnisRealtimeActions.teardown());
    await vi.advanceTimersByTimeAsync(2_000);
    vi.useRealTimers();
  }
}
