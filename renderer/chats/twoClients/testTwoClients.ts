import { AsyncLocalStorage, AsyncResource } from 'node:async_hooks';
import { IDBFactory } from 'fake-indexeddb';
import Pusher from 'pusher-js';
import { vi } from 'vitest';
import type { RoomSeed } from '../../../tenant/CompanySeed';
import { acknowledge, deleteMessage, editMessage, sendMessage } from '../../../tenant/chat/changeMessages';
import { changeRoom, deleteRoom, openRoom, removeMember } from '../../../tenant/chat/changeRooms';
import { tellMembers, tellPerson, tellRoom } from '../../../tenant/chat/events';
import { replyFields } from '../../../tenant/chat/makeMessage';
import { addMember } from '../../../tenant/chat/makeRoom';
import { isMasked } from '../../../tenant/chat/messagePayload';
import type { Message, Person, Room } from '../../../tenant/company/records';
import { MEMORY_HOST, MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { randomFrom } from '../../../tenant/testing/randomFrom';

type Client = typeof import('./testClient')['client'];

/** The storage and the delayed events of one test client. */
interface Place {
  localStorage: Storage;
  indexedDB: IDBFactory;
  /** Events that arrive while the computer of the client sleeps. They run in this order when it wakes up. */
  asleep?: Array<() => void>;
}

/** Milliseconds after which an event has reached every device. */
const KNOWN_AFTER_MS = 2000;

const places = new AsyncLocalStorage<Place>();

function memoryStorage(): Storage {
  const items = new Map<string, string>();
  return {
    get length() {
      return items.size;
    },
    key: (index) => [...items.keys()][index] ?? null,
    getItem: (key) => items.get(key) ?? null,
    setItem: (key, value) => void items.set(key, String(value)),
    removeItem: (key) => void items.delete(key),
    clear: () => items.clear(),
  };
}

const openPlace = (): Place => ({ localStorage: memoryStorage(), indexedDB: new IDBFactory() });
const outside = openPlace();

/** Wraps a callback of a test client. Calls are delayed while the client's simulated computer is asleep. */
const whenAwake = (run: () => void): (() => void) =>
  AsyncResource.bind(() => {
    const asleep = places.getStore()?.asleep;
    if (asleep) asleep.push(AsyncResource.bind(run));
    else run();
  });

/**
 * Gives each test client its own storage: `localStorage` and `indexedDB` belong to the client whose code is running.
 */
function separateStorages(): void {
  for (const name of ['localStorage', 'indexedDB'] as const) {
    Object.defineProperty(globalThis, name, { configurable: true, get: () => (places.getStore() ?? outside)[name] });
  }
}

function separateTimers(): void {
  for (const name of ['setTimeout', 'setInterval'] as const) {
    const start = globalThis[name] as (run: () => void, delay?: number) => unknown;
    Object.assign(globalThis, { [name]: (run: () => void, delay?: number) => start(whenAwake(run), delay) });
  }
}

/**
 * Makes each listener for network changes use the storage of the test client that has added it, because both clients
 * share the push library.
 */
function separateNetwork(): void {
  const network = Pusher.Runtime.getNetwork();
  const { bind } = network;
  network.bind = (event, listen, context) => bind.call(network, event, AsyncResource.bind(listen as never), context);
}

/**
 * Makes each listener of a socket use the storage of the test client that has added it, because both clients run in one
 * process.
 */
function ownSocket<Socket extends object>(socket: Socket): Socket {
  for (const name of ['onopen', 'onmessage', 'onclose', 'onerror']) {
    let listener = (..._heard: unknown[]) => {};
    Object.defineProperty(socket, name, {
      get: () => listener,
      set(listen?: (...heard: unknown[]) => void) {
        const hear = listen ? AsyncResource.bind(listen) : () => {};
        const inPlace = AsyncResource.bind((run: () => void) => whenAwake(run)());
        listener = (...heard) => inPlace(() => hear(...heard));
      },
    });
  }
  return socket;
}

const seededRooms: RoomSeed[] = [
  {
    kind: 'channel',
    name: 'news',
    members: ['ann', 'ben'],
    messages: [{ from: 'ann', ago: '3h', text: 'First', replies: [{ from: 'ben', ago: '2h', text: 'A reply' }] }],
  },
  { kind: 'channel', name: 'plans', members: ['ben', 'ann'], messages: [{ from: 'ben', ago: '2h', text: 'Second' }] },
  { kind: 'direct', members: ['ben', 'ann'], messages: [{ from: 'ben', ago: '1h', text: 'Third' }], unread: 1 },
  { kind: 'group', members: ['ann', 'ben'], messages: [{ from: 'ben', ago: '1h', text: 'Fourth' }] },
];

/** Returns the messages that the user's client must show, one line each. */
const messagesFor = (person: Person, room: Room): string[] =>
  room.messages.flatMap((message) => {
    const text = isMasked(message, person) ? '' : message.text.replace(/@\[\w+\]\(mention:(\d+)\)/g, '@$1');
    return message.threadOnly ? [] : `${message.id} ${text}`;
  });

/** Returns the messages that the server has received twice, or under the name of another user. */
function sendFaults(rooms: readonly Room[]): string[] {
  const sent = rooms.flatMap(({ messages }) => messages).filter(({ text }) => text.startsWith('Own '));
  return sent
    .filter(
      ({ text, author }, at) =>
        !text.startsWith(`Own ${author.id} `) || sent.slice(0, at).some((each) => each.text === text),
    )
    .map(({ text, author }) => `"${text}" stands there twice, or as ${author.name}'s`);
}

const loaded: Array<{ client: Client; place: Place }> = [];

/**
 * Loads the app's modules once for each client. This takes long, so all calls of `playTwoClients` use the same modules.
 */
async function loadClients(): Promise<void> {
  while (loaded.length < 2) {
    const place = openPlace();
    vi.resetModules();
    const { client } = await places.run(place, () => import('./testClient'));
    loaded.push({ client, place });
  }
}

/**
 * Plays random actions of two users, or of one user with two devices. The same `number` repeats the same actions.
 * Returns the faults that were found.
 */
export async function playTwoClients(number: number, log: (line: string) => void = () => {}): Promise<string[]> {
  separateStorages();
  await loadClients();
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  separateTimers();
  separateNetwork();
  const random = randomFrom(number);
  const below = (limit: number) => Math.floor(random() * limit);
  const pick = <Item>(items: readonly Item[]): Item => items[below(items.length)] as Item;
  vi.spyOn(Math, 'random').mockImplementation(random);
  const tenant = new MemoryTenant({ rooms: seededRooms, delayMs: () => 5 + below(pick([20, 100, 800])) });
  const { company } = tenant;
  const rooms = [...company.rooms.values()];
  const say = (line: string) => log(`${Date.now() % 10_000_000} ${line}`);
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

  const wrong: string[] = [];
  /**
   * Times at which a user has marked a room as unread (`marked`), or may have opened it (`opened`). Both are keyed by
   * user and room. In `opened`, the key `all` stands for every room.
   */
  const marked = new Map<string, { askedAt: number; respondedAt: number }>();
  const opened = new Map<string, number>();
  const open = (place = 'all') => void opened.set(place, Date.now());
  /**
   * Rooms that a client has opened, but not yet marked as read on the server. Marking them later is no fault, even if
   * the user has marked them as unread in the meantime.
   */
  const untold = new Set<string>();
  const followMarks = (player: Player, path: string, askedAt: number) => {
    const [, roomId, what] = /rooms\/(\d+)\/(?:messages\/\d+\/)?(mark_unread|mark_read)/.exec(path) ?? [];
    const place = `${player.person.id} ${roomId}`;
    if (what === 'mark_unread') marked.set(place, { askedAt, respondedAt: Date.now() });
    const mark = marked.get(place);
    const isOpened = [place, 'all'].some((each) => (opened.get(each) ?? 0) >= (mark?.askedAt ?? 0));
    const isKnown = mark && askedAt > mark.respondedAt + KNOWN_AFTER_MS;
    if (what !== 'mark_read') return;
    const wasUntold = untold.delete(`${player.name} ${roomId}`);
    if (isKnown && !isOpened && !wasUntold) {
      wrong.push(`${player.name} reads room ${roomId}, which was marked unread`);
    }
    marked.delete(place);
  };

  /**
   * Reports a fault when a client marks a room as read before it has received all messages of the room. The user would
   * never notice the missing messages.
   */
  const checkHeard = ({ client, name, person }: Player, path: string) => {
    const [, roomId] = /rooms\/(\d+)\/mark_read/.exec(path) ?? [];
    const unheard = company.rooms
      .get(Number(roomId))
      ?.messages.find(
        ({ id, createdAt, threadOnly, author }) =>
          id > client.newestHeard(Number(roomId)) &&
          !threadOnly &&
          author !== person &&
          createdAt < Date.now() - KNOWN_AFTER_MS,
      );
    if (unheard) wrong.push(`${name} reads "${unheard.text}" in room ${roomId}, which it has not heard of`);
  };

  const arrived = new Set<string>();
  /** How the next requests fail. With `lost`, the server handles the request, but its response never arrives. */
  let failures: Array<'refused' | 'unavailable' | 'lost'> = [];
  vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
    const sender = players.find(({ place }) => place === places.getStore());
    if (sender) noteShown(sender);
    // Copies the sender, because another user can sign in on this client before the response arrives.
    const player = sender && { ...sender };
    const askedAt = Date.now();
    const line = `${player?.name} ${request.method} ${address.replace(/^.*\/v1|[?&]tsp=.*$/g, '')}`;
    const isOwn = /presence|pusher|status/.test(address);
    const failure = isOwn ? undefined : failures.shift();
    say(`    ${line} ${failure ?? ''}`);
    if (failure === 'refused') return tenant.refuse(429);
    if (failure === 'unavailable') return tenant.refuse(502);
    if (player && tenant.isReachable) checkHeard(player, address);
    const response = await tenant.fetch(address, request);
    if (response.ok && request.method === 'POST' && /\/messages(?:$|\?)/.test(address)) {
      arrived.add(JSON.parse(String(request.body)).body);
    }
    // If the response to "mark as unread" is lost, the client marks the room as read again. This is no fault, so the
    // lost request is not recorded.
    const isMarkLost = failure === 'lost' && address.includes('/mark_unread');
    if (player && response.ok && !isMarkLost) followMarks(player, address, askedAt);
    await new Promise<void>((resolve) => whenAwake(resolve)());
    if (failure === 'lost') throw new TypeError('Failed to fetch');
    say(`      ${response.status} ${line}`);
    return response;
  });
  vi.spyOn(Pusher.Runtime, 'createWebSocket').mockImplementation(() => ownSocket(tenant.openSocket()));

  const people = [...company.people.values()];
  const nameAt = (person: Person, index: number) => `${person.name} at device ${index + 1}`;
  const startsAlone = random() < 0.5;
  const players = loaded.map(({ client, place }, index) => {
    const person = people[startsAlone ? 0 : index] as Person;
    return { person, client, place, name: nameAt(person, index) };
  });
  type Player = (typeof players)[number];
  const run = <Result>({ place }: Player, act: () => Result) => places.run(place, act);
  const noteOpened = ({ name, person }: Player, roomId: number) => {
    open(`${person.id} ${roomId}`);
    untold.add(`${name} ${roomId}`);
  };
  /**
   * The room that each client showed at the last check. It can change without an action of the user, for example when
   * the room is deleted.
   */
  const shownRooms = new Map<Player, number | null | undefined>();
  const noteShown = (player: Player) => {
    const roomId = player.client.openChat()?.teamId;
    if (roomId && roomId !== shownRooms.get(player)) untold.add(`${player.name} ${roomId}`);
    shownRooms.set(player, roomId);
  };
  const start = (player: Player) => {
    const { access_token: sessionId } = company.sessions.open(player.person);
    return run(player, () => player.client.start({ sessionId, currentUserId: player.person.id, domain: MEMORY_HOST }));
  };

  const write = (room: Room, author: Person, text: string, ask: Message['ask'] = null) => {
    if (!room.members.has(author.id) || room.deleted) return;
    sendMessage(company, room, author, { text, ask });
    // Writing a message marks the room as read for its author, which ends an earlier "mark as unread".
    marked.delete(`${author.id} ${room.id}`);
  };
  /**
   * Actions of other users and devices, and network failures. The keys are logged. Words in them, such as "deletes",
   * show which actions can close a chat.
   */
  const events: Record<string, () => unknown> = {
    'somebody writes': () => write(pick(rooms), pick(people), `Hello ${below(1000)}`),
    'somebody writes more'() {
      const room = pick(rooms);
      for (let left = below(4); left > 0; left -= 1) write(room, pick(people), `More ${below(1000)}`);
    },
    'somebody mentions the other'() {
      const [one, other] = random() < 0.5 ? people : people.toReversed();
      if (one && other) write(pick(rooms), one, `@[${other.name}](mention:${other.id}) look`);
    },
    'somebody replies in a thread'() {
      const root = pick(rooms.filter(({ kind }) => kind === 'channel')).messages.find(({ parent }) => !parent);
      const author = pick(people);
      if (root?.room.members.has(author.id)) {
        sendMessage(company, root.room, author, { text: `Reply ${below(1000)}`, ...replyFields(root) });
      }
    },
    'somebody edits'() {
      const message = pick(rooms).messages.findLast(({ threadOnly }) => !threadOnly);
      const person = pick(people);
      const start = random() < 0.3 ? `@[${person.name}](mention:${person.id})` : 'Edited';
      if (message) editMessage(company, message, `${start} ${below(1000)}`);
    },
    'somebody deletes'() {
      const message = pick(rooms).messages.findLast(({ threadOnly, replies }) => !threadOnly && replies.length === 0);
      if (message) deleteMessage(company, message);
    },
    'somebody renames': () => changeRoom(company, pick(rooms.slice(0, 2)), { name: `name-${below(1000)}` }),
    'somebody changes who may write': () =>
      changeRoom(company, pick(rooms), { im_permission: pick(['B', 'G']) } as never),
    'somebody archives or reopens'() {
      const room = pick(rooms.slice(0, 2));
      room.archivedAt = room.archivedAt ? null : company.now();
      tellRoom(company, room, 'room:updated', {});
    },
    'somebody takes a member out'() {
      const room = pick(rooms.filter(({ kind }) => kind !== 'direct'));
      const member = room.members.get(pick(people).id);
      if (member && room.members.size > 1) removeMember(company, room, member);
    },
    'somebody adds a member'() {
      const room = pick(rooms);
      const person = pick(people);
      if (room.members.has(person.id)) return;
      addMember(company, room, person);
      tellRoom(company, room, 'room:updated', {});
      tellPerson(company, person, 'room:restored', { room_id: room.id });
    },
    'somebody asks to confirm': () =>
      write(pick(rooms), pick(people), `Confirm ${below(1000)}`, pick(['important', 'read_receipt'])),
    'somebody confirms'() {
      const message = pick(rooms).messages.findLast(({ ask }) => ask);
      const person = pick(people);
      if (message?.room.members.has(person.id) && message.author !== person) acknowledge(company, message, person);
    },
    'somebody makes a room'() {
      const [one, other] = random() < 0.5 ? people : people.toReversed();
      if (one && other && rooms.length < 7) {
        rooms.push(openRoom(company, one, [other], { kind: 'channel', name: `made-${below(1000)}` }));
      }
    },
    'somebody deletes or restores'() {
      const room = pick(rooms);
      if (!room.deleted) return deleteRoom(company, room, pick(people));
      room.deleted = null;
      tellMembers(company, room, 'room:restored', {});
    },
    'the push connection falls silent': () => tenant.deafenPushConnections(),
    'requests fail': () => {
      failures = Array.from({ length: 1 + below(4) }, () => pick(['refused', 'unavailable', 'lost']));
    },
    'the push connection is lost': () => tenant.dropPushConnections(),
    'the network is lost'() {
      tenant.isReachable = false;
      tenant.dropPushConnections();
    },
    'the network is back'() {
      tenant.isReachable = true;
    },
  };

  /** Imitates a computer that sleeps for a while. Its push connection survives this in half of the cases. */
  const sleep = (player: Player) => {
    const { place } = player;
    const asleep: Array<() => void> = [];
    place.asleep = asleep;
    if (random() < 0.5) tenant.dropPushConnections();
    const other = players.find((each) => each !== player && each.person === player.person);
    const chat = player.client.openChat();
    if (other && !other.place.asleep && chat?.teamId) {
      say(`${other.name} opens the same chat, and marks it unread`);
      noteOpened(other, chat.teamId);
      run(other, () => other.client.open(chat.id));
      setTimeout(() => run(other, () => other.client.anywhere['marks unread']?.()), 3000);
    }
    setTimeout(() => {
      say(`${player.name} wakes up`);
      place.asleep = undefined;
      for (const happen of asleep) happen();
    }, below(90_000));
  };

  const move = async () => {
    const player = pick(players.filter(({ place }) => !place.asleep));
    if (!player) return pass(1000);
    if (random() < 0.06) {
      say(`${player.name} falls asleep`);
      return sleep(player);
    }
    const { client, name: who } = player;
    if (random() < 0.8) run(player, client.touch);
    const kind = below(20);
    if (kind === 0) {
      say(`${who} signs out and in`);
      run(player, client.stop);
      if (random() < 0.5) player.place.localStorage.clear();
      if (random() < 0.3) {
        player.person = pick(people);
        player.name = nameAt(player.person, players.indexOf(player));
      }
      void start(player);
    } else if (kind < 9) {
      const [name, act] = pick(Object.entries(events));
      say(name);
      // Removing a member or deleting a room can close the open chat. The client may then open any other room, so all
      // count as opened.
      if (/takes a member out|deletes/.test(name)) open();
      act();
    } else if (kind < 15) {
      // Faults are most likely when two devices of one user show the same room. This happens more often with fewer
      // rooms to choose from.
      const isOnePerson = players.every(({ person }) => person === player.person);
      const room = pick(isOnePerson ? rooms.slice(2) : rooms);
      const chat = client.chatOf(room.id);
      const [name, act] = pick(Object.entries(client.onRoom));
      say(`${who} ${name} ${room.id}`);
      if (/opens/.test(name)) noteOpened(player, room.id);
      if (/closes|leaves/.test(name)) open();
      if (chat) run(player, () => act(chat, room.id));
    } else {
      const name = random() < 0.3 ? 'writes' : pick(Object.keys(client.anywhere));
      say(`${who} ${name}`);
      if (/marks all/.test(name)) open();
      const roomId = client.openChat()?.teamId;
      if (name === 'writes' && roomId) noteOpened(player, roomId);
      run(player, () => client.anywhere[name]?.());
    }
    await pass(below(pick([10, 50, 200, 200, 3000])));
  };

  /** Advances the fake timers until `work` is done, because responses arrive only when time passes. */
  const settle = async <Result>(work: Promise<Result>): Promise<Result> => {
    let isDone = false;
    void work.finally(() => {
      isDone = true;
    });
    while (!isDone) await pass(500);
    return work;
  };
  const faultsOf = async (player: Player, openedRoomId?: number) =>
    (await settle(run(player, () => player.client.faults(openedRoomId)))).map((line) => `${player.name}: ${line}`);
  const viewFaults = async (player: Player) => {
    const { client, name } = player;
    const before = client.viewRows();
    await settle(run(player, client.reloadView));
    const after = client.viewRows();
    return !before || before.join('\n') === after?.join('\n')
      ? []
      : [`${name}: the view shows ${before}, anew ${after}`];
  };

  try {
    for (const player of players) void start(player);
    await pass(4000);
    for (let left = 10 + below(pick([10, 25, 60])); left > 0; left -= 1) await move();
    while (players.some(({ place }) => place.asleep)) await pass(1000);
    failures = [];
    tenant.isReachable = true;
    for (const player of players) run(player, () => player.client.anywhere['finds the server up']?.());
    // The users are absent for a minute. When they return, the clients also load changes that no event reports.
    await pass(61_000);
    for (const player of players) run(player, () => player.client.anywhere['looks back']?.());
    await pass(120_000);
    say('all is quiet');
    wrong.push(...sendFaults(rooms));
    for (const { client, name } of players) {
      for (const text of client.lostWords(arrived)) wrong.push(`${name} has lost "${text}"`);
    }
    for (const player of players) wrong.push(...(await faultsOf(player)), ...(await viewFaults(player)));
    for (const room of wrong.length > 0 ? [] : rooms) {
      for (const player of players) {
        const chat = player.client.chatOf(room.id);
        if (!chat) continue;
        open();
        run(player, () => player.client.open(chat.id));
        await pass(8000);
        wrong.push(...(await faultsOf(player, room.id)).map((line) => `opened, ${line}`));
        const shown = player.client.shownMessages().join(', ');
        const there = messagesFor(player.person, room).join(', ');
        if (shown !== there) wrong.push(`${player.name}: room ${room.id} shows ${shown}, on the server ${there}`);
      }
    }
    return wrong;
  } finally {
    for (const player of players) run(player, player.client.stop);
    await pass(2000);
    vi.useRealTimers();
  }
}
