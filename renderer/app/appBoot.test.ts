/*
 * Checks which operations `createAppBoot` calls, and in which order, as the state changes. A plain
 * variable takes the place of the store, and the operations only write their names to `calls`.
 * Each test reports its state changes through `change`, which returns just the calls that this one
 * change caused.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { type AppBootState, createAppBoot } from './appBoot';

const calls: string[] = [];
const record = (name: string) => () => calls.push(name);
/**
 * Read by the 'theme' step at each check, so a test can make its configuration disappear and
 * return.
 */
let missing = false;

const signedIn: AppBootState = {
  isLoggedIn: true,
  sessionId: 't',
  currentUserId: 7,
  isOnline: true,
  serverDown: false,
  bootstrapStatus: 'loading',
  bootstrapSettled: false,
  bootstrapHydratedAt: null,
  railIncomplete: false,
};
let state: AppBootState;
/**
 * The state is passed as a function, so the boot code sees each later assignment to `state`.
 */
const boot = () =>
  createAppBoot(() => state, {
    hydrateDesktopBootstrap: record('hydrate'),
    applyLanding: record('landing'),
    steps: [
      { name: 'push', needsUser: true, run: record('push') },
      { name: 'theme', run: record('theme'), isMissing: () => missing, reconnected: record('theme goes on') },
    ],
  });

function change(app: ReturnType<typeof boot>, fields: Partial<AppBootState>): string[] {
  calls.length = 0;
  const previous = state;
  state = { ...state, ...fields };
  app.changed(previous);
  // Returns a copy, because the next change empties the shared array.
  return [...calls];
}

beforeEach(() => {
  calls.length = 0;
  state = signedIn;
  missing = false;
});

it('starts all features when their configuration arrives, and again only when the server sends a newer configuration', () => {
  const app = boot();
  app.start();
  expect(calls).toEqual(['hydrate']);
  const ready = { bootstrapStatus: 'ready', bootstrapSettled: true, bootstrapHydratedAt: 1 };
  expect(change(app, ready)).toEqual(['landing', 'push', 'theme']);
  // A renewed session goes through `start` again, but the request was already made and both steps
  // are marked as started.
  expect(change(app, { sessionId: 'renewed' })).toEqual([]);
  expect(change(app, { bootstrapHydratedAt: 2 })).toEqual(['landing', 'push', 'theme']);
  expect(change(app, { isLoggedIn: false, sessionId: '', bootstrapSettled: false })).toEqual([]);
  expect(change(app, { isLoggedIn: true, sessionId: 't' })).toEqual(['hydrate']);
});

it('starts the push connection as soon as the ID of the signed-in user is known', () => {
  const app = boot();
  state = { ...signedIn, currentUserId: '' };
  expect(change(app, { bootstrapStatus: 'unsupported', bootstrapSettled: true })).toEqual(['theme']);
  // 'hydrate' appears only here because this test never calls `start()`; the new user ID triggers
  // the first request.
  expect(change(app, { currentUserId: 7 })).toEqual(['hydrate', 'push']);
});

it('requests the list of apps again after an outage, and every five minutes while the list is incomplete', () => {
  vi.useFakeTimers();
  const app = boot();
  app.start();
  change(app, { bootstrapStatus: 'failed', bootstrapSettled: true, isOnline: false });
  missing = true;
  // 'push' is not run again: it has started and has no missing configuration.
  expect(change(app, { isOnline: true })).toEqual(['hydrate', 'theme']);
  missing = false;
  change(app, { bootstrapStatus: 'ready', railIncomplete: true });
  calls.length = 0;
  vi.advanceTimersByTime(600_000);
  // The list is requested every 300,000 ms, so 600,000 ms give two requests.
  expect(calls).toEqual(['hydrate', 'hydrate']);
  change(app, { isLoggedIn: false });
  vi.advanceTimersByTime(600_000);
  expect(calls).toEqual([]);
});

it('running features load the data that they missed as soon as both the internet and the server are available again', () => {
  const app = boot();
  app.start();
  change(app, { bootstrapStatus: 'ready', bootstrapSettled: true });
  expect(change(app, { isOnline: false, serverDown: true })).toEqual([]);
  // The internet is back but the server is still down, so `reconnected` has to wait.
  expect(change(app, { isOnline: true })).toEqual([]);
  expect(change(app, { serverDown: false })).toEqual(['theme goes on']);
});

it('if the configuration can’t be loaded at the start, requests it regularly until every feature has it', () => {
  vi.useFakeTimers();
  const app = boot();
  app.start();
  missing = true;
  change(app, { bootstrapStatus: 'failed', bootstrapSettled: true });
  calls.length = 0;
  vi.advanceTimersByTime(60_000);
  // The retry interval is 30,000 ms, so 60,000 ms give two rounds. Each round requests the
  // configuration and restarts only the step that lacks it.
  expect(calls).toEqual(['hydrate', 'theme', 'hydrate', 'theme']);
  missing = false;
  change(app, { bootstrapStatus: 'ready' });
  vi.advanceTimersByTime(600_000);
  expect(calls).toEqual([]);
  app.stop();
});
