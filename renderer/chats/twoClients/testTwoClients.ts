import Pusher from 'pusher-js';
import { vi } from 'vitest';
import type { RoomSeed } from '../../../tenant/CompanySeed';
import { isMasked } from '../../../tenant/chat/messagePayload';
import type { Person, Room } from '../../../tenant/company/records';
import { Chance } from '../../../tenant/demoData/chance';
import { MEMORY_HOST, MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { eventsOf } from './testEvents';
import { TestNetwork } from './testNetwork';
import { openPlace, ownSocket, places, separateNetwork, separateStorages, separateTimers } from './testPlaces';
import { type Player, run } from './testPlayer';
import { ReadMarks } from './testReadMarks';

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

const loaded: Pick<Player, 'client' | 'place'>[] = [];

/**
 * Loads the app's modules once for each client. This takes long, so all calls of `simulateTwoClients` use the same
 * modules.
 */
async function loadClients(): Promise<void> {
  while (loaded.length < 2) {
    const place = openPlace();
    vi.resetModules();
    const { client } = await places.run(place, () => import('./testClient'));
    loaded.push({ client, place });
  }
}

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Advances the fake timers until `work` is done, because responses arrive only when time passes. */
async function settle<Result>(work: Promise<Result>): Promise<Result> {
  let isDone = false;
  void work.finally(() => {
    isDone = true;
  });
  while (!isDone) await pass(500);
  return work;
}

const nameAt = (person: Person, index: number) => `${person.name} at device ${index + 1}`;

/** Two clients of the same company, whose users are two people or the same person. */
class TwoClients {
  /** Faults found. */
  readonly wrong: string[] = [];
  private readonly tenant: MemoryTenant;
  private readonly rooms: Room[];
  private readonly people: Person[];
  private readonly players: Player[];
  private readonly marks: ReadMarks;
  private readonly network: TestNetwork;
  private readonly events: Record<string, () => unknown>;

  constructor(
    private readonly chance: Chance,
    private readonly log: (line: string) => void,
  ) {
    this.tenant = new MemoryTenant({
      rooms: seededRooms,
      delayMs: () => 5 + chance.below(chance.pick([20, 100, 800])),
    });
    const { company } = this.tenant;
    this.rooms = [...company.rooms.values()];
    this.people = [...company.people.values()];
    const startsAlone = chance.next() < 0.5;
    this.players = loaded.map(({ client, place }, index) => {
      const person = this.people[startsAlone ? 0 : index] as Person;
      return { person, client, place, name: nameAt(person, index) };
    });
    this.marks = new ReadMarks(company, this.wrong);
    this.network = new TestNetwork(this.tenant, this.players, this.marks, this.say);
    const { rooms, people, marks, network, tenant } = this;
    this.events = eventsOf({ chance, tenant, rooms, people, marks, network });
    vi.stubGlobal('fetch', this.network.fetch);
    vi.spyOn(Pusher.Runtime, 'createWebSocket').mockImplementation(() => ownSocket(this.tenant.openSocket()));
  }

  private readonly say = (line: string) => this.log(`${Date.now() % 10_000_000} ${line}`);

  async start(): Promise<void> {
    for (const player of this.players) void this.signIn(player);
    await pass(4000);
  }

  private signIn(player: Player) {
    const { access_token: sessionId } = this.tenant.company.sessions.open(player.person);
    return run(player, () => player.client.start({ sessionId, currentUserId: player.person.id, domain: MEMORY_HOST }));
  }

  /** Plays one random action of a user, or an event from elsewhere. */
  async playMove(): Promise<void> {
    const { chance } = this;
    const player = chance.pick(this.players.filter(({ place }) => !place.asleep));
    if (!player) {
      await pass(1000);
      return;
    }
    if (chance.next() < 0.06) {
      this.sleep(player);
      return;
    }
    if (chance.next() < 0.8) run(player, player.client.touch);
    const kind = chance.below(20);
    if (kind === 0) this.signOutAndIn(player);
    else if (kind < 9) this.playEvent();
    else if (kind < 15) this.actOnRoom(player);
    else this.actAnywhere(player);
    await pass(chance.below(chance.pick([10, 50, 200, 200, 3000])));
  }

  /** Imitates a computer that sleeps for a while. Its push connection survives this in half of the cases. */
  private sleep(player: Player): void {
    this.say(`${player.name} falls asleep`);
    const { place } = player;
    const asleep: Array<() => void> = [];
    place.asleep = asleep;
    if (this.chance.next() < 0.5) this.tenant.dropPushConnections();
    const other = this.players.find((each) => each !== player && each.person === player.person);
    const chat = player.client.openChat();
    if (other && !other.place.asleep && chat?.teamId) {
      this.say(`${other.name} opens the same chat, and marks it unread`);
      this.marks.recordOpened(other, chat.teamId);
      run(other, () => other.client.open(chat.id));
      setTimeout(() => run(other, () => other.client.anywhere['marks unread']?.()), 3000);
    }
    setTimeout(() => {
      this.say(`${player.name} wakes up`);
      place.asleep = undefined;
      for (const happen of asleep) happen();
    }, this.chance.below(90_000));
  }

  private signOutAndIn(player: Player): void {
    const { chance } = this;
    this.say(`${player.name} signs out and in`);
    run(player, player.client.stop);
    if (chance.next() < 0.5) player.place.localStorage.clear();
    if (chance.next() < 0.3) {
      player.person = chance.pick(this.people);
      player.name = nameAt(player.person, this.players.indexOf(player));
    }
    void this.signIn(player);
  }

  private playEvent(): void {
    const [name, act] = this.chance.pick(Object.entries(this.events));
    this.say(name);
    // Removing a member or deleting a room can close the open chat. The client may then open any other room, so all
    // count as opened.
    if (/takes a member out|deletes/.test(name)) this.marks.recordAllOpened();
    act();
  }

  private actOnRoom(player: Player): void {
    const { chance, marks, players, rooms } = this;
    const { client } = player;
    // Faults are most likely when two devices of one user show the same room. This happens more often with fewer rooms
    // to choose from.
    const isOnePerson = players.every(({ person }) => person === player.person);
    const room = chance.pick(isOnePerson ? rooms.slice(2) : rooms);
    const chat = client.chatOf(room.id);
    const [name, act] = chance.pick(Object.entries(client.onRoom));
    this.say(`${player.name} ${name} ${room.id}`);
    if (/opens/.test(name)) marks.recordOpened(player, room.id);
    if (/closes|leaves/.test(name)) marks.recordAllOpened();
    if (chat) run(player, () => act(chat, room.id));
  }

  private actAnywhere(player: Player): void {
    const { chance, marks } = this;
    const { client } = player;
    const name = chance.next() < 0.3 ? 'writes' : chance.pick(Object.keys(client.anywhere));
    this.say(`${player.name} ${name}`);
    if (/marks all/.test(name)) marks.recordAllOpened();
    const roomId = client.openChat()?.teamId;
    if (name === 'writes' && roomId) marks.recordOpened(player, roomId);
    run(player, () => client.anywhere[name]?.());
  }

  /** Ends all failures, and gives the clients time to load what they have missed. */
  async recover(): Promise<void> {
    const { players } = this;
    while (players.some(({ place }) => place.asleep)) await pass(1000);
    this.network.failures = [];
    this.tenant.isReachable = true;
    for (const player of players) run(player, () => player.client.anywhere['finds the server up']?.());
    // The users are absent for a minute. When they return, the clients also load changes that no event reports.
    await pass(61_000);
    for (const player of players) run(player, () => player.client.anywhere['looks back']?.());
    await pass(120_000);
    this.say('all is quiet');
  }

  /** Compares both clients with the server. */
  async check(): Promise<void> {
    const { players, rooms, wrong } = this;
    wrong.push(...sendFaults(rooms));
    for (const { client, name } of players) {
      for (const text of client.lostWords(this.network.arrived)) wrong.push(`${name} has lost "${text}"`);
    }
    for (const player of players) wrong.push(...(await this.faultsOf(player)), ...(await this.viewFaults(player)));
    for (const room of wrong.length > 0 ? [] : rooms) {
      for (const player of players) await this.checkRoom(player, room);
    }
  }

  private async faultsOf(player: Player, openedRoomId?: number): Promise<string[]> {
    const faults = await settle(run(player, () => player.client.faults(openedRoomId)));
    return faults.map((line) => `${player.name}: ${line}`);
  }

  /** The open view must not change when it is loaded again. */
  private async viewFaults(player: Player): Promise<string[]> {
    const { client, name } = player;
    const before = client.viewRows();
    await settle(run(player, client.reloadView));
    const after = client.viewRows();
    return !before || before.join('\n') === after?.join('\n')
      ? []
      : [`${name}: the view shows ${before}, anew ${after}`];
  }

  /** Opens a room, which must then show the same messages as on the server. */
  private async checkRoom(player: Player, room: Room): Promise<void> {
    const chat = player.client.chatOf(room.id);
    if (!chat) return;
    this.marks.recordAllOpened();
    run(player, () => player.client.open(chat.id));
    await pass(8000);
    this.wrong.push(...(await this.faultsOf(player, room.id)).map((line) => `opened, ${line}`));
    const shown = player.client.shownMessages().join(', ');
    const there = messagesFor(player.person, room).join(', ');
    if (shown !== there) this.wrong.push(`${player.name}: room ${room.id} shows ${shown}, on the server ${there}`);
  }

  async stop(): Promise<void> {
    for (const player of this.players) run(player, player.client.stop);
    await pass(2000);
  }
}

/**
 * Plays random actions of two users, or of one user with two devices. The same `number` repeats the same actions.
 * Returns the faults that were found.
 */
export async function simulateTwoClients(number: number, log: (line: string) => void = () => {}): Promise<string[]> {
  separateStorages();
  await loadClients();
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  separateTimers();
  separateNetwork();
  const chance = new Chance(number);
  vi.spyOn(Math, 'random').mockImplementation(() => chance.next());
  const clients = new TwoClients(chance, log);
  try {
    await clients.start();
    for (let left = 10 + chance.below(chance.pick([10, 25, 60])); left > 0; left -= 1) await clients.playMove();
    await clients.recover();
    await clients.check();
    return clients.wrong;
  } finally {
    await clients.stop();
    vi.useRealTimers();
  }
}
