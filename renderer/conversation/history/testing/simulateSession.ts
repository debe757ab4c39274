import Pusher from 'pusher-js';
import { vi } from 'vitest';
import type { MessageSeed, RoomSeed } from '../../../../tenant/CompanySeed';
import type { Person } from '../../../../tenant/company/records';
import { Chance } from '../../../../tenant/demoData/chance';
import { MemoryTenant } from '../../../../tenant/testing/memoryTenant';
import { store } from '../../../foundation/store/store';
import { commonActions } from '../../../server/connectivity/commonActions';
import { SessionActions } from './SessionActions';
import { SessionNetwork } from './SessionNetwork';
import { SessionPage } from './SessionPage';
import { roomFaults, threadFaults, vanishedFaults } from './sessionFaults';

/** Returns messages whose authors take turns. */
const conversation = (count: number, authors: string[]): MessageSeed[] =>
  Array.from({ length: count }, (_, index) => ({
    from: authors[index % authors.length] as string,
    ago: `${count - index}h`,
    text: `Said ${index}`,
  }));

const seededRooms: RoomSeed[] = [
  { kind: 'channel', name: 'long', members: ['ann', 'ben'], messages: conversation(260, ['ben', 'ann', 'ben']) },
  { kind: 'direct', members: ['ben', 'ann'], messages: conversation(70, ['ann', 'ben']), unread: 3 },
  { kind: 'group', name: 'short', members: ['ann', 'ben'], messages: conversation(4, ['ben']) },
];

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Replaces time, random numbers and the network, and prepares the page and what can happen to it. */
function prepare(seed: number, logLine: (line: string) => void) {
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  const chance = new Chance(seed);
  vi.spyOn(Math, 'random').mockImplementation(() => chance.next());
  const delayMs = () => 5 + chance.below(chance.pick([20, 100, 800]));
  const tenant = new MemoryTenant({ rooms: seededRooms, delayMs });
  const rooms = [...tenant.company.rooms.values()];
  const [ann, ben] = [...tenant.company.people.values()] as [Person, Person];
  const log = (line: string) => logLine(`${Date.now() % 10_000_000} ${line}`);
  /** Differences between app and server, and other faults. */
  const faults: string[] = [];
  const page = new SessionPage(tenant.company, ann, log);
  const network = new SessionNetwork(tenant, page, faults, log);
  const actions = new SessionActions(chance, tenant, ben, network, page, faults);
  vi.stubGlobal('fetch', network.fetch);
  vi.spyOn(Pusher.Runtime, 'createWebSocket').mockImplementation(() => tenant.openSocket());
  return { chance, tenant, rooms, log, faults, page, network, actions };
}

type Session = ReturnType<typeof prepare>;

async function playActions({ chance, log, faults, page, actions }: Session): Promise<void> {
  for (let left = 10 + chance.below(chance.pick([10, 25, 80])); left > 0; left -= 1) {
    const [name, act] = chance.pick(Object.entries(actions.byName));
    log(name);
    // These actions can hide or change the user's messages, so the test no longer expects the earlier texts. "own" also
    // matches "scrolls down" and "marks the server down".
    if (/clicks|jumps|link|own|corrects|signs/.test(name)) actions.sentTexts = [];
    act();
    await pass(chance.below(chance.pick([10, 50, 200, 200, 3000])));
    faults.push(...vanishedFaults(page, actions.sentTexts));
  }
}

/** Ends all failures, and gives the app time to load what it has missed. */
async function recover({ chance, tenant, page, network }: Session): Promise<void> {
  tenant.isReachable = true;
  network.loadErrors = [];
  network.changeErrors = [];
  // The first attempt to mark a room as read fails. The app must try again, even if the user never returns to the room.
  network.markReadErrors = [chance.pick([429, 503])];
  store.dispatch(commonActions.setServerUP());
  page.focus(true);
  await pass(90_000);
  network.markReadErrors = [];
}

/** Compares the app with the server. If there is no difference, the user opens each room, which is compared again. */
async function check({ rooms, faults, page }: Session): Promise<void> {
  faults.push(...rooms.flatMap((room) => roomFaults(room, room === page.openRoom)), ...threadFaults(rooms));
  for (const room of faults.length > 0 ? [] : rooms) {
    page.open(room);
    await pass(8000);
    faults.push(...roomFaults(room, true).map((fault) => `opened, ${fault}`));
  }
}

/**
 * Plays random user actions, network failures and messages from others against a mock server. The same seed repeats the
 * same session. Returns the faults found, for example differences between app and server.
 *
 * `SessionActions` lists what can happen, and `sessionFaults.ts` contains the checks.
 */
export async function simulateSession(seed: number, log: (line: string) => void = () => {}): Promise<string[]> {
  const session = prepare(seed, log);
  try {
    session.page.start();
    await pass(4000);
    await playActions(session);
    await recover(session);
    await check(session);
    return session.faults;
  } finally {
    session.page.stop();
    await pass(2000);
    vi.useRealTimers();
  }
}
