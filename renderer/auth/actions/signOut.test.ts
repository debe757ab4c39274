// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, expect, it, vi } from 'vitest';
import { signInForDrive } from '../../drive/testing/testDrive';
import { KV } from '../../foundation/KV';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { showWebNotification } from '../../notifications/showWebNotification';
import '../../realtime/TarnisRealtimeActions';
import { logout, notifySessionExpired, signOutAsync } from './signOut';

// The spies replace methods of the shared `platform.ipc` object, so each test must put them back
// before the next one runs.
afterEach(() => vi.restoreAllMocks());

/**
 * Before a sign-out, the host asks the user whether drive files that were changed only on this computer may be deleted.
 */
it.each<[string, () => Promise<unknown>, boolean]>([
  ['the user refuses', async () => false, true],
  ['the question fails', () => Promise.reject(new Error('The folder is locked.')), true],
  ['the user agrees', async () => true, false],
])('signs out only if the user agrees to lose unsynced drive files: %s', async (_what, answer, staysSignedIn) => {
  signInForDrive();
  // The spy answers whichever channel is invoked, so `answer` alone decides the outcome.
  const invoke = vi.spyOn(platform.ipc, 'invoke').mockImplementation(answer);
  await store.dispatch(signOutAsync());
  expect(invoke).toHaveBeenCalledWith('drive:signout', { chosen: true });
  // A `false` answer and a rejected call both make `endDriveWork` return false, and then `logout`
  // is not dispatched.
  expect(store.getState().auth.isLoggedIn).toBe(staysSignedIn);
});

it('asks about unsynced drive files only once when the user clicks "Sign out" repeatedly', async () => {
  signInForDrive();
  const invoke = vi.spyOn(platform.ipc, 'invoke').mockResolvedValue(false);
  // The second dispatch runs before the first has settled, so it finds `signingOut` set and gets
  // the same promise.
  await Promise.all([store.dispatch(signOutAsync()), store.dispatch(signOutAsync())]);
  expect(invoke).toHaveBeenCalledTimes(1);
  // The refused sign-out has settled and reset `signingOut` to null, so this dispatch asks again,
  // which makes two calls in total.
  await store.dispatch(signOutAsync());
  expect(invoke).toHaveBeenCalledTimes(2);
});

it('a sign-out that is confirmed after its session has ended does not sign out the next user', async () => {
  signInForDrive();
  let answer = (_agrees: boolean) => {};
  // The promise executor runs at once, so `answer` holds the resolver before the sign-out starts.
  // The question then stays open until the test calls it.
  vi.spyOn(platform.ipc, 'invoke').mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const done = store.dispatch(signOutAsync());
  // Ends the session in which the question was asked. The sign-in that follows stands for the next
  // user.
  store.dispatch(logout());
  signInForDrive();
  answer(true);
  await done;
  expect(store.getState().auth.isLoggedIn).toBe(true);
});

it.each([
  [false, true, ['- A message', '+ Your session expired']],
  [true, true, ['- A message']],
  [false, false, ['- A message']],
])(
  'shows a system notification for an expired session only if the window has no focus (focus %s, expired %s)',
  async (focus, expired, told) => {
    const seen: string[] = [];
    class Shown {
      constructor(
        readonly title: string,
        readonly options: { body: string },
      ) {
        // Keeps the text before the first full stop, so the expected value does not depend on the
        // rest of the message.
        seen.push(`+ ${options.body.split('.')[0]}`);
      }
      close = () => seen.push(`- ${this.options.body}`);
    }
    vi.stubGlobal('Notification', Shown);
    signInForDrive();
    KV.isOnFocus = focus;
    await showWebNotification('Ana', 'A message');
    // Drops the entry for showing the message, so the list holds only what the sign-out causes.
    seen.length = 0;
    // Must come before `logout`, which reads `sessionExpired` from the store.
    if (expired) store.dispatch(notifySessionExpired());
    store.dispatch(logout());
    await Promise.resolve();
    expect(seen).toEqual(told);
    // `logout` leaves `sessionExpired` as it is, so without this the flag could carry over to the
    // next case.
    store.dispatch({ type: 'auth/clearSessionExpired' });
  },
);
