import Pusher from 'pusher-js';
import { vi } from 'vitest';
import type { RoomSeed } from '../../../tenant/CompanySeed';
import type { Person } from '../../../tenant/company/records';
import { MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { RandomEvents } from './RandomEvents';
import { replaceBrowser, replaceRequests } from './replaceBrowser';
import { pass, Scenario } from './Scenario';
import { SendingChecks } from './SendingChecks';
import { SimulatedNetwork } from './SimulatedNetwork';
import { SimulatedPage } from './SimulatedPage';
import { SimulatedUser } from './SimulatedUser';

const seededRooms: RoomSeed[] = [
  {
    kind: 'channel',
    name: 'launch',
    members: ['ann', 'ben'],
    messages: [
      { from: 'ben', ago: '4h', text: 'Hello' },
      { from: 'ben', ago: '3h', text: 'Hello again' },
    ],
  },
  { kind: 'direct', members: ['ben', 'ann'], messages: [{ from: 'ben', ago: '2h', text: 'Hello' }] },
  { kind: 'group', name: 'short', members: ['ann', 'ben'], messages: [{ from: 'ann', ago: '1h', text: 'Hello' }] },
];

/** Prepares the mock server, the network, the page and the user for a scenario. */
function prepare(scenario: Scenario) {
  const { chance } = scenario;
  replaceBrowser(() => chance.next());
  vi.setSystemTime(Date.parse('2024-06-01T12:00:00Z'));
  const delayMs = () => 5 + chance.below(chance.pick([20, 100, 800]));
  const tenant = new MemoryTenant({ rooms: seededRooms, delayMs });
  vi.spyOn(Pusher.Runtime, 'createWebSocket').mockImplementation(() => tenant.openSocket());
  const network = new SimulatedNetwork(scenario, tenant);
  replaceRequests(network.fetch);
  const [ann] = [...tenant.company.people.values()] as [Person];
  const page = new SimulatedPage(scenario, tenant, ann);
  const user = new SimulatedUser(scenario, page);
  const events = new RandomEvents(scenario, tenant, network, page, user);
  const checks = new SendingChecks(scenario, tenant.company, network, page, user);
  return { scenario, tenant, network, page, user, events, checks };
}

type Parts = ReturnType<typeof prepare>;

const logTime = ({ log }: Scenario, text: string) => log(`${Date.now() % 10_000_000} ${text}`);

async function playEvents({ scenario, network, page, events }: Parts): Promise<void> {
  const { chance } = scenario;
  for (let left = 10 + chance.below(30); left > 0; left -= 1) {
    const [name, happen] = chance.pick(Object.entries(events.byName));
    if (chance.next() < 0.4) network.planFaults();
    logTime(scenario, name);
    await happen();
    await pass(chance.below(chance.pick([10, 200, 200, 3000, 60_000])));
    await page.signInIfEnded();
  }
  await events.sleepAfterSending();
  await pass(chance.below(60_000));
  await page.signInIfEnded();
}

/** Ends all failures, and gives the app and the user time to send what is left. */
async function recover({ scenario, tenant, network, page, user, events, checks }: Parts): Promise<void> {
  logTime(scenario, 'all is well again');
  network.faults = [];
  events.returnToGroup();
  tenant.isReachable = true;
  page.app.dispatch(page.app.commonActions.setServerUP());
  user.type();
  await pass(3000);
  await page.signInIfEnded();
  // The request that deletes the draft of the sent message fails. The app must repeat this request even if the user
  // types nothing more.
  network.faults = ['', scenario.chance.pick(['is lost on the way', 'meets a broken server'])];
  user.send();
  for (let asked = 0; asked < 5; asked += 1) {
    user.confirm(true);
    await pass(10_000);
  }
  network.faults = [];
  await pass(700_000);
  checks.checkDraftsElsewhere();
  // Sends the replies again that returned to their reply boxes after a failure. The server may already have them.
  for (const rootId of page.rootIds) {
    user.openThread(rootId);
    await pass(8000);
    user.reply({ canType: false });
    await pass(8000);
    user.confirm(true);
    await pass(20_000);
  }
  // Waits until the app has given up messages that the server has accepted but never stored.
  await pass(700_000);
  const hadPoll = page.app.getState().composer.poll !== null;
  user.postPoll();
  await pass(20_000);
  if (hadPoll) checks.checkLastPoll();
}

/**
 * Simulates a user who sends messages while requests fail in many ways. Returns the faults found at the end, for
 * example lost messages. The same seed repeats the same scenario.
 *
 * `RandomEvents` lists what can happen, `SimulatedNetwork` how requests can fail, and `SendingChecks` what must be true
 * at the end.
 */
export async function simulateSending(seed: number, log: (line: string) => void = () => {}): Promise<string[]> {
  const scenario = new Scenario(seed, log);
  const parts = prepare(scenario);
  const { page, checks } = parts;
  try {
    await page.start();
    await playEvents(parts);
    await recover(parts);
    await checks.checkPlaces('at the end');
    checks.checkPolls('at the end');
    checks.checkEdits('at the end');
    checks.checkOrder();
    if (scenario.wrong.length === 0) {
      page.end({ isKilled: scenario.chance.next() < 0.5 });
      await page.start();
      await pass(20_000);
      await checks.checkPlaces('after one more start');
    }
    return scenario.wrong;
  } finally {
    page.end({ isKilled: true });
    await pass(2000);
    vi.clearAllTimers();
    // Mocks keep their calls in memory, and with them the whole simulated page.
    vi.resetAllMocks();
    vi.restoreAllMocks();
  }
}
