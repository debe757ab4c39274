// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { store } from '../foundation/store/store';
import { applyLanding } from './applyLanding';
import {
  selectAppAccessible,
  selectBootstrapAppConfig,
  selectNoAppsEnabled,
  selectRailAppKeys,
  selectRailIncomplete,
  selectRailSource,
} from './bootstrapSelectors';
import { desktopBootstrapService } from './desktopBootstrapService';
import { hydrateDesktopBootstrap } from './hydrateDesktopBootstrap';

/**
 * An app as the server sends it, with snake_case names. Tests vary just the key, the access and
 * the reason for a denial.
 */
const app = (key: string, accessible = true, denial_reason: string | null = null) => ({
  key,
  enabled: true,
  accessible,
  denial_reason,
});
const responseWith = (landing: string | null, apps: ReturnType<typeof app>[]) => ({
  bootstrap_version: 1,
  user: { id: 7, name: 'Ann' },
  business: { id: 1, name: 'Acme' },
  rail: { landing, apps },
  apps: { chat: { a: 1 } },
});

/**
 * The service is an object whose `load` is looked up at each request, so assigning this mock to it
 * is enough to replace the request.
 */
const load = vi.fn<typeof desktopBootstrapService.load>();
const reset = () => store.dispatch({ type: 'navigation/resetStates' });

// Storage is cleared before the sign-in, because the sign-in writes the domain and the reset
// inside it reads storage again.
beforeEach(() => {
  localStorage.clear();
  load.mockReset();
  desktopBootstrapService.load = load;
  signIn();
});

/**
 * The domain must be stored before the reset. The initial bootstrap state looks for a remembered
 * record of the stored domain, and would find none without it.
 */
function signIn(userId = 7): void {
  localStorage.setItem('domain', 'acme.example');
  localStorage.setItem('SessionId', 'token');
  reset();
  store.dispatch(authSliceActions.setCredentials({ domain: 'acme.example', currentUserId: userId }));
}

it('until the server responds, the rail shows the apps of the last start, but only to the same user', async () => {
  // "future" is not a known app key, so it is dropped from the rail and can't be the start app
  // either.
  load.mockResolvedValue(responseWith('future', [app('future'), app('drive', false), app('people')]) as never);
  expect(selectRailSource(store.getState())).toBe('skeleton');
  expect(selectBootstrapAppConfig('ask_ai')(store.getState())).toBeUndefined();
  // Both calls start before a response arrives, so the second gets the promise of the first and
  // `load` runs once.
  await Promise.all([store.dispatch(hydrateDesktopBootstrap()), store.dispatch(hydrateDesktopBootstrap())]);
  expect(load).toHaveBeenCalledTimes(1);
  expect(selectRailSource(store.getState())).toBe('server');
  expect(selectRailAppKeys(store.getState())).toEqual(['drive', 'people']);
  // Null now means that the feature is off. Before the response, the same selector gave undefined.
  expect(selectBootstrapAppConfig('ask_ai')(store.getState())).toBeNull();
  // The state is reset but storage is kept, so the record of user 7 is found again.
  signIn();
  expect(selectRailSource(store.getState())).toBe('remembered');
  expect(selectAppAccessible('drive')(store.getState())).toBe(false);
  // The record still belongs to user 7. For user 8 it is ignored, and the rail shows placeholders.
  signIn(8);
  expect(selectRailSource(store.getState())).toBe('skeleton');
});

it('replaces a panel that the user may not open with the first panel that they may open', async () => {
  // With no start app from the server, the first accessible app is used. Chat is denied, so this
  // is "people".
  load.mockResolvedValue(responseWith(null, [app('chat', false), app('people')]) as never);
  await store.dispatch(hydrateDesktopBootstrap());
  store.dispatch(applyLanding());
  expect(store.getState().navigation).toMatchObject({ showPeoplePanel: true, showChatNavigationPanel: false });
  // Now no app is accessible, so the start app is null and all panels close. The reason
  // "unavailable" also marks the list as incomplete.
  load.mockResolvedValue(responseWith(null, [app('chat', false, 'unavailable')]) as never);
  await store.dispatch(hydrateDesktopBootstrap());
  store.dispatch(applyLanding());
  expect(store.getState().navigation).toMatchObject({ showPeoplePanel: false, showChatNavigationPanel: false });
  expect(selectNoAppsEnabled(store.getState())).toBe(true);
  expect(selectRailIncomplete(store.getState())).toBe(true);
});

it('if the server sends no list of apps, each feature decides by itself whether its button is shown', async () => {
  vi.useFakeTimers();
  // The first attempt fails and the second reports an old server. One failed attempt is enough for
  // "legacy", although the status is still "loading".
  load.mockRejectedValueOnce(new Error('down')).mockResolvedValue('unsupported');
  const run = store.dispatch(hydrateDesktopBootstrap());
  await vi.advanceTimersByTimeAsync(1);
  expect(selectRailSource(store.getState())).toBe('legacy');
  await vi.advanceTimersByTimeAsync(2000);
  await run;
  expect(store.getState().desktopBootstrap.status).toBe('unsupported');
});

it('ignores a list of apps that arrives after another user has signed in', async () => {
  let respond = (_value: unknown) => {};
  load.mockReturnValue(new Promise((resolve) => (respond = resolve)) as never);
  const run = store.dispatch(hydrateDesktopBootstrap());
  // The request was made for user 7. The identity no longer fits when the response arrives, so it
  // is neither put in the state nor stored.
  signIn(8);
  respond(responseWith('chat', [app('chat')]));
  await run;
  expect(store.getState().desktopBootstrap.status).toBe('idle');
  expect(localStorage.getItem('desktopBootstrap.remembered')).toBeNull();
});
