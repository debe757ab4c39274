// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import '../../app/lateBoundBundles';
import { beforeEach, expect, it, vi } from 'vitest';
import { isSessionOver } from '../../foundation/errors/sessionErrors';
import { KV } from '../../foundation/KV';
import { claimTab } from '../../foundation/session/tabUserId';
import { store } from '../../foundation/store/store';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { loginWithFlex } from '../actions/loginWithFlex';
import { logout } from '../actions/signOut';
import { authSliceActions } from '../authSlice';
import { goToSite } from './goToSite';
import { refresh } from './refreshSession';

// Makes the session code take the path of a browser tab. Vitest moves `vi.mock` calls above the
// imports, so the modules imported above already see this value.
vi.mock('../../foundation/identity/buildKind', () => ({ isDesktopBuild: false }));
// Replaces the change to the website with a recorded call, so the test page stays where it is.
vi.mock('./goToSite', () => ({ goToSite: vi.fn() }));

const sent: [path: string, body?: unknown][] = [];
/** ID of the user to whom the renewed token belongs. */
let owner: number | undefined = 7;
/**
 * Answers all requests except renewals. Tests replace it.
 */
let profile: () => Response;

beforeEach(() => {
  sent.length = 0;
  profile = () => Response.json({ user: { id: owner } });
  // The refresh token belongs to the website's current user, who needn't be the user of this tab.
  const stored = { domain: 'acme.example', SessionId: 'old', UserID: '7', RefreshToken: 'of whoever is at the site' };
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
  KV.AppConf = undefined;
  claimTab('7');
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'old', isLoggedIn: true }));
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    const { pathname } = new URL(address);
    sent.push([pathname, body && JSON.parse(String(body))]);
    if (pathname.endsWith('/refresh')) return Response.json({ access_token: 'new', refresh_token: 'next' });
    return profile();
  });
});

// The new token is accepted only after the profile has shown whose it is. Owner 7 matches the tab.
// Without an owner, the renewal fails but the tab stays. Owner 8 ends the tab's session and opens
// the website.
it('a browser tab renews only the session of its own user', async () => {
  await expect(refresh()).resolves.toBe('new');
  // Simulates a response without a user, for example from a maintenance page.
  owner = undefined;
  await expect(refresh()).rejects.toMatchObject({ code: 'REFRESH_BAD_RESPONSE' });
  expect(goToSite).not.toHaveBeenCalled();
  owner = 8;
  await expect(refresh()).rejects.toMatchObject({ name: 'RefreshCancelledError' });
  expect(goToSite).toHaveBeenCalledOnce();
  expect(store.getState().auth.isLoggedIn).toBe(false);
  // The renewed session belongs to user 8, so a sign-out request would end the wrong person's
  // session.
  expect(sent.filter(([path]) => path.endsWith('/logout'))).toEqual([]);
  // The new refresh token belongs to the user of another tab. It must be stored nevertheless, because the old one is no
  // longer valid.
  expect(localStorage.getItem('RefreshToken')).toBe('next');
});

it('a browser tab stays signed in if the profile can’t be loaded, or has the format of an older server', async () => {
  profile = () => new Response('', { status: 403 });
  // `catch` turns the rejection into a value to inspect. A 403 for the profile makes the renewal
  // fail, but it must not count as the end of the session.
  expect(isSessionOver(await refresh().catch((failure) => failure))).toBe(false);
  profile = () => Response.json({ ms_response: { user_profile: { minimal_profile: { id: 7 } } } });
  await expect(refresh()).resolves.toBe('new');
});

it('a browser tab still shows the user as online after it has loaded their data again', async () => {
  const own = () => store.getState().peopleData.peopleById.get(7);
  store.dispatch(addUpdatePeopleData({ id: 7, onlineState: '0_ONLINE' }, true));
  // The response contains no presence, so the new name proves that the data was stored and
  // '0_ONLINE' that the presence was left alone.
  profile = () => Response.json({ ms_response: { user: { id: 7, name: 'Lena' }, configurations: {} } });
  await store.dispatch(loginWithFlex());
  expect(own()).toMatchObject({ name: 'Lena', onlineState: '0_ONLINE' });
});

// `told` is the body of the sign-out request and `kept` the refresh token left afterwards. A token
// that the tab didn't obtain itself is neither sent nor deleted. After the tab's own renewal,
// 'next' is sent and then emptied, unless the website has replaced it.
it.each([
  ['the refresh token of the website', async () => {}, {}, 'of whoever is at the site'],
  [
    'a refresh token that the website has stored after the tab renewed its own',
    () => refresh().then(() => localStorage.setItem('RefreshToken', 'of the next one')),
    {},
    'of the next one',
  ],
  ['no refresh token of the tab itself', () => refresh(), { refresh_token: 'next' }, ''],
])('after a sign-out in a browser tab, the local storage contains %s', async (_what, happen, told, kept) => {
  // The first test leaves 8 here, with which the renewals in `happen` would be rejected.
  owner = 7;
  await happen();
  store.dispatch(logout());
  await vi.waitFor(() => expect(sent).toContainEqual(['/api/v1/auth/logout', told]));
  const left = ['SessionId', 'UserID', 'RefreshToken'].map((key) => localStorage.getItem(key));
  expect(left).toEqual(['', '', kept]);
});
