// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { AppNav } from '../../foundation/session/AppNav';
import { endSession } from '../../foundation/session/sessionLife';
import { selectIsReachable } from '../../foundation/session/useIsReachable';
import { store } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { checkTimeStampUnderAMinute } from './checkTimeStampUnderAMinute';
import { commonActions } from './commonActions';
import { connectivityProbeUrl } from './connectivityProbeUrl';
import { checkServerReachable, isServerUnreachable, noteResponse } from './noteResponse';
import { serverDownWatch } from './serverDownWatch';

/**
 * Names of the probed addresses in the order of the requests. It is emptied through `length`,
 * because the fake `fetch` keeps using this same array.
 */
const asked: string[] = [];
/**
 * HTTP status for `internet` and `tenant`. A name without a status makes the request fail.
 * `beforeEach` doesn't reset this, so a test that depends on it must assign it first.
 */
let statuses: Record<string, number> = {};
const online = vi.fn();

beforeEach(() => {
  // Nothing here restores the real clock, so from the second test on, `Date.now()` is the fake
  // time that the previous test reached. Each test thus starts ten seconds after the one before.
  vi.useFakeTimers({ now: Date.now() + 10_000 });
  asked.length = 0;
  online.mockClear();
  // Marks left by other tests would count towards the four that trigger the random delay before a
  // probe.
  serverDownWatch.serverDownMarks = [];
  store.dispatch(commonActions.setServerUP());
  store.dispatch(authSliceActions.setDomainUrl({ url: 'acme.example' }));
  // `online` is called while the action is created, so its calls record each reported state. The
  // action itself changes nothing that these tests read.
  const connectionChange = (on: boolean) => ({ type: 'connection', on, seen: online(on) });
  lateBound.setNavigationActions({ connectionChange } as never);
  vi.stubGlobal('fetch', async (address: string) => {
    // Compares only the beginning, because the probe adds a cache buster to the address.
    const name = address.startsWith(connectivityProbeUrl) ? 'internet' : 'tenant';
    asked.push(name);
    const status = statuses[name];
    // `fetch` rejects like this on a network failure. The probe turns it into status 500, which
    // leads to the check of the tenant's server.
    if (!status) throw new TypeError('Failed to fetch');
    return new Response('', { status });
  });
});

// The first case has fewer than four failures. In the second, 30,000, 61,000 and 62,000 lie in the
// minute before the latest failure and span 32 seconds. In the third, only 70,000 is left in that
// minute.
it.each([
  [[1, 2, 3], false],
  [[0, 30_000, 61_000, 62_000], true],
  [[0, 1000, 2000, 70_000], false],
])('after failures at %j milliseconds, reports that the server keeps failing: %s', (times, expected) => {
  expect(checkTimeStampUnderAMinute(times)).toBe(expected);
});

it('is online if it can reach the internet or, if that fails, the tenant’s server', async () => {
  statuses = { internet: 200 };
  store.dispatch(commonActions.checkConnectivityWeb());
  // Comes within the two-second interval while the page is online, so it is dropped and `internet`
  // is asked only once.
  store.dispatch(commonActions.checkConnectivityWeb());
  await vi.advanceTimersByTimeAsync(2000);
  expect([asked, online.mock.calls]).toEqual([['internet'], [[true]]]);
  statuses = { tenant: 401 };
  store.dispatch(commonActions.checkConnectivityWeb());
  await vi.advanceTimersByTimeAsync(0);
  expect([asked.slice(1), online.mock.calls.length]).toEqual([['internet', 'tenant'], 2]);
});

it('checks the connection again if the page goes offline right after a check', async () => {
  statuses = { internet: 200 };
  store.dispatch(commonActions.checkConnectivityWeb());
  store.dispatch(navigationSliceActions.setOnlineStatus(false));
  // Also comes too early, but the page is now offline, so the check is delayed until the interval
  // ends instead of being dropped.
  store.dispatch(commonActions.checkConnectivityWeb());
  await vi.advanceTimersByTimeAsync(2000);
  // The store is shared, so later tests would otherwise start offline.
  store.dispatch(navigationSliceActions.setOnlineStatus(true));
  expect(asked).toEqual(['internet', 'internet']);
});

it('blocks requests until the tenant’s server responds again, even after a sign-out', async () => {
  statuses = { internet: 200, tenant: 503 };
  store.dispatch(commonActions.setServerDownEnable());
  // The server is already marked down, so this adds neither a second outage mark nor a second
  // series of probes.
  store.dispatch(commonActions.setServerDownEnable());
  await vi.advanceTimersByTimeAsync(39_000);
  // Probes run after 0, 2, 5, 10, 18 and 30 seconds. The next would follow at 45, so there are six
  // after 39 seconds.
  expect([KV.isServerDown, asked]).toEqual([true, Array(6).fill('tenant')]);
  // Resets the store as a sign-out does, but `KV.isServerDown` stays true. The probe at 45 seconds
  // must still clear it.
  store.dispatch({ type: 'navigation/resetStates' });
  statuses.tenant = 200;
  await vi.advanceTimersByTimeAsync(15_000);
  expect([KV.isServerDown, store.getState().common.serverDown]).toEqual([false, false]);
  asked.length = 0;
  await vi.advanceTimersByTimeAsync(60_000);
  // A whole minute without a request shows that the probing timer was stopped too.
  expect(asked).toEqual([]);
});

it('does not take a maintenance page for a working server', async () => {
  // The status is 200, so only the text reveals that the server isn't working.
  const page = () => new Response('<h1>Temporarily Down for Maintenance</h1>');
  vi.stubGlobal('fetch', async (address: string) => (address.includes('acme.example') ? page() : new Response('')));
  AppNav.Set('domain', 'acme.example');
  noteResponse(false);
  store.dispatch(commonActions.setServerDownEnable());
  await vi.advanceTimersByTimeAsync(60_000);
  expect(selectIsReachable(store.getState())).toBe(false);
  vi.stubGlobal('fetch', async () => new Response(''));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(selectIsReachable(store.getState())).toBe(true);
});

it('checks the server within two seconds after it is marked down', async () => {
  statuses = { tenant: 200 };
  // The three rounds leave three outage marks, one fewer than the random delay needs, so no round
  // is held up by it.
  for (const msSinceLast of [0, 500, 5000]) {
    await vi.advanceTimersByTimeAsync(msSinceLast);
    store.dispatch(commonActions.setServerDownEnable());
    await vi.advanceTimersByTimeAsync(2000);
    expect(KV.isServerDown).toBe(false);
  }
});

it('notices the end of a short outage within seconds', async () => {
  statuses = { tenant: 504 };
  store.dispatch(commonActions.setServerDownEnable());
  await vi.advanceTimersByTimeAsync(3000);
  statuses.tenant = 200;
  // The probes at 0 and 2 seconds got 504. This reaches the one at 5 seconds, the first to get
  // 200.
  await vi.advanceTimersByTimeAsync(2000);
  expect(KV.isServerDown).toBe(false);
});

it('after a failed request, checks the server until it works again, and waits longer after each further outage before reporting this', async () => {
  const isFailing = () => store.getState().common.isFailing;
  endSession();
  AppNav.Set('domain', 'acme.example');
  noteResponse(true);
  expect(isFailing()).toBe(false);
  noteResponse(false);
  // A single failed request doesn't count as an outage yet.
  expect([isFailing(), isServerUnreachable()]).toEqual([true, false]);
  // The page sends no other request, so it must check the server by itself.
  vi.stubGlobal('fetch', async () => new Response('', { status: asked.push('health') < 3 ? 502 : 200 }));
  // `push` returns the new length, so the first two checks get 502 and the third gets 200. That is
  // why three checks are expected below.
  await vi.advanceTimersByTimeAsync(1000);
  expect(isServerUnreachable()).toBe(true);
  await vi.advanceTimersByTimeAsync(6000);
  expect([isFailing(), isServerUnreachable(), asked.length]).toEqual([false, false, 3]);
  const relapses: number[] = [];
  for (let count = 0; count < 6; count += 1) {
    const start = Date.now();
    noteResponse(false);
    noteResponse(true);
    // The failure is still reported after the good response, until a waiting time has passed. Only
    // this loop moves the fake clock, in steps of half a second, which is also the precision of
    // the measured waits.
    while (isFailing()) await vi.advanceTimersByTimeAsync(500);
    relapses.push((Date.now() - start) / 1000);
  }
  expect(relapses.slice(0, 4)).toEqual([1, 2, 3, 5]);
  for (const wait of relapses.slice(4)) expect(wait).toBeGreaterThanOrEqual(10);
});

it('forgets an outage when the user signs out', () => {
  noteResponse(false);
  endSession();
  expect(store.getState().common.isFailing).toBe(false);
});

it('ignores a failed check of the server if the user has signed out in the meantime', async () => {
  vi.stubGlobal('fetch', async () => Response.error());
  const asking = checkServerReachable();
  // Must come before the `await`, so that the failed answer arrives after the session in which the
  // check began.
  endSession();
  await asking;
  expect([isServerUnreachable(), store.getState().common.isFailing]).toEqual([false, false]);
});

it('when the user chooses a language, the page uses it at once and stores it for the next start', () => {
  store.dispatch(commonActions.changeAppLanguge({ lang: 'de' }));
  // `localStorage` is compared too, because the slice reads its initial language from there.
  expect([translator.language, store.getState().common.appLanguage, localStorage.getItem('appLanguage')]).toEqual([
    'de',
    'de',
    'de',
  ]);
});
