// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { KV } from '../foundation/KV';
import { lateBound } from '../foundation/lateBound';
import { AppNav } from '../foundation/session/AppNav';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import * as toasts from '../foundation/utils/showToast';
import { handleCommonErr } from '../server/handleCommonErr';
import { transactions } from '../server/transactions';
import { AuthActions } from './AuthActions';
import { AuthService } from './AuthService';
import { setDomainUrlAsync } from './actions/setDomainUrlAsync';
import { cancelSignIn, login, loginSso, trySSOLogin } from './actions/signIn';
import { twofaSuccess } from './actions/twofaSuccess';
import { selectAccountKey } from './authSelectors';
import { authReducer } from './authSlice';
import { getMe } from './profile/getMe';
import { endSessionsOnServers } from './session/endSessionsOnServers';
import { ssoInitiate } from './session/signInRequests';
import { selectIsTwoFactorPending } from './twoFactorStep';

/**
 * A request as the `fetch` stub saw it. `token` is the whole Authorization header, for example
 * 'Bearer new', or null without that header.
 */
interface Sent {
  path: string;
  body: Record<string, unknown>;
  token: string | null;
}

/**
 * Answers by path. They are functions because the body of a `Response` can be read only once, so
 * each request needs a new object. A function may also return a promise that the test resolves
 * later.
 */
const responses: Record<string, () => Response | Promise<Response>> = {};
const sent: Sent[] = [];
/**
 * The arguments of each `ipc.send` call, in order. Calls of `ipc.invoke` aren't recorded.
 */
const hostMessages: unknown[][] = [];
const json =
  (body: unknown, status = 200, headers = {}) =>
  () =>
    new Response(JSON.stringify(body), { status, headers });
const requestsTo = (path: string) => sent.filter((request) => request.path === path);

const LOGIN = '/api/v1/auth/login';
const PROFILE = '/api/v1/auth/profile';
const REFRESH = '/api/v1/auth/refresh';
const LOGOUT = '/api/v1/auth/logout';
const INITIATE = '/api/v1/auth/sso/initiate';
const EXCHANGE = '/api/v1/auth/sso/exchange';
const ann = { user: { id: 7, email: 'ann@acme.example', full_name: 'Ann Lee', presence_option_id: 3 } };

// The order matters: the storage and the cached configuration are emptied first, then the stubs
// are installed, and only then is the previous test's session ended, so that whatever this
// triggers meets the stubs.
beforeEach(() => {
  localStorage.clear();
  KV.AppConf = undefined;
  KV.DomainConf = undefined;
  KV.api = {
    ipc: {
      send: (...message: unknown[]) => hostMessages.push(message),
      async invoke(channel: string) {
        // Imitates a host that wipes the local storage too. `clearStorage` therefore has to store
        // the ended sessions a second time after this call.
        if (channel === 'clearCache') localStorage.clear();
        return channel === 'ssoLoopbackStart' ? 'http://127.0.0.1:5000/sso-callback' : null;
      },
      on: () => () => {},
    },
  } as never;
  // The stubs and `requestsTo` hold on to these arrays, so they are emptied in place.
  sent.length = 0;
  hostMessages.length = 0;
  for (const path of Object.keys(responses)) delete responses[path];
  // By default, a sign-in succeeds with the tokens 'new' and 'renew' and belongs to user 7. Tests
  // override single paths.
  Object.assign(responses, { [LOGIN]: json({ access_token: 'new', refresh_token: 'renew' }), [PROFILE]: json(ann) });
  lateBound.setTarnisRealtimeActions({ teardown: () => ({ type: 'teardown' }) } as never);
  vi.stubGlobal('fetch', async (address: string, { headers, body }: RequestInit = {}) => {
    const path = new URL(address).pathname;
    // Records the request before it is answered, so an answer function can find its own request
    // with `sent.at(-1)`.
    sent.push({ path, body: body ? JSON.parse(String(body)) : {}, token: new Headers(headers).get('Authorization') });
    // A path without an answer gets status 500. This applies to sign-out requests in the tests
    // that don't set `LOGOUT`.
    return responses[path]?.() ?? new Response('{}', { status: 500 });
  });
  // The store and the variables of the imported modules are shared by the tests in this file.
  // Without these two steps, a test would start with the session of the one before it.
  endSession();
  store.dispatch({ type: 'navigation/resetStates' });
});

describe('signing in', () => {
  it('a sign-in stores the session, loads the user and opens the home page', async () => {
    await store.dispatch(login('acme.example', 'Ann.Lee', 'secret'));
    const { auth, peopleData } = store.getState();
    expect(auth).toMatchObject({
      isLoggedIn: true,
      sessionId: 'new',
      username: 'Ann.Lee',
      loginError: null,
    });
    expect(AppNav.Get()).toMatchObject({
      Domain: 'acme.example',
      RefreshToken: 'renew',
      UserID: '7',
      Username: 'Ann.Lee',
    });
    // The account key joins the domain and the user ID, so the same ID at two companies gives two
    // keys.
    expect(selectAccountKey(store.getState())).toBe('acme.example|7');
    expect(peopleData.peopleById.get(7)?.name).toBe('Ann Lee');
    expect(location.hash).toBe('#/home');
    expect(hostMessages).toContainEqual(['loggedIn', { clipsEnabled: false }]);
  });

  // An unchanged history length shows that both the sign-in and the sign-out replace the current
  // entry. A pushed entry would make the list longer and let "Back" reach the old page.
  it('"Back" doesn\'t return to the sign-in page after a sign-in', async () => {
    const { length } = history;
    await store.dispatch(login('acme.example', 'Ann.Lee', 'secret'));
    store.dispatch(AuthActions.logout());
    expect([location.hash, history.length]).toEqual(['#/login', length]);
  });

  // A 422 gives the fixed text even though the server sends the message 'x', and so does a 403
  // without a message. A 403 with a nested message shows that message. In a list of errors, the
  // empty first entry is skipped. A 200 without tokens counts as a failure too.
  it.each([
    [{ message: 'x' }, 422, 'Login id or password you entered is incorrect.'],
    [{}, 403, 'Login id or password you entered is incorrect.'],
    [{ error: { message: 'Your account was deactivated.' } }, 403, 'Your account was deactivated.'],
    [{ errors: ['', { message: 'Locked' }] }, 500, 'Locked'],
    [{}, 200, /went wrong/],
  ])('shows why the server rejects the sign-in: %j', async (body, status, text) => {
    responses[LOGIN] = json(body, status);
    await store.dispatch(login('acme.example', 'ann', 'wrong'));
    expect(store.getState().auth).toMatchObject({ isLoggedIn: false, authInProgress: false });
    expect(store.getState().auth.loginError).toMatch(text);
    expect(AppNav.Get().SessionId).toBeFalsy();
  });

  it('a sign-in fails, stores no tokens and ends its session if the profile can’t be loaded', async () => {
    // The sign-in request itself succeeds here, so tokens have already been issued when the
    // profile fails.
    responses[PROFILE] = json({ message: 'Not today' }, 500);
    await store.dispatch(login('acme.example', 'ann', 'secret'));
    expect(store.getState().auth.loginError).toBe('Not today');
    expect([AppNav.Get().SessionId, AppNav.Get().RefreshToken].filter(Boolean)).toEqual([]);
    // The tokens were never stored, so the request that ends the session must take them from the
    // sign-in response.
    expect(requestsTo(LOGOUT)).toMatchObject([{ token: 'Bearer new', body: { refresh_token: 'renew' } }]);
  });

  it('ignores the response to a sign-in link if the user has signed in with a password in the meantime', async () => {
    const toast = vi.spyOn(toasts, 'showToast');
    // Replaced by the real function as soon as the stub receives the request. Until then, calling
    // it does nothing.
    let respond = () => {};
    responses['/api/one_time_token.json'] = () =>
      new Promise((resolve) => (respond = () => resolve(json({ ms_response: { token: 'once' } })())));
    const user = { id: 8, email: 'bob@acme.example', session_id: 'link' };
    responses['/api/login_via_one_time_token.json'] = json({ ms_response: { user } });
    store.dispatch(setDomainUrlAsync('acme.example'));
    const link = store.dispatch(trySSOLogin({ sessionID: 's', userName: 'bob', userID: 8 }));
    // The password sign-in finishes while the link still waits for its one-time token, so the
    // link's answer is out of date when `respond` runs.
    await store.dispatch(login('acme.example', 'ann', 'secret'));
    respond();
    await link;
    // User 7 and the token 'new' come from the password sign-in. The link would have given 8 and
    // 'link'.
    expect([store.getState().auth.currentUserId, AppNav.Get().SessionId]).toEqual([7, 'new']);
    // The superseded link must not report a failure either, since the user is signed in.
    expect(toast).not.toHaveBeenCalled();
  });

  it('blocks the window while a sign-in by a link is waiting for the server', async () => {
    const toast = vi.spyOn(toasts, 'showToast');
    let respond = () => {};
    // The late answer contains no token, so the sign-in fails. The spinner must therefore
    // disappear on the failure path as well.
    responses['/api/one_time_token.json'] = () => new Promise((resolve) => (respond = () => resolve(json({})())));
    store.dispatch(setDomainUrlAsync('acme.example'));
    const isWaiting = () => store.getState().navigation.isEnabledWholeUISpinner;
    const link = store.dispatch(trySSOLogin({ sessionID: 's', userName: 'bob', userID: 8 }));
    // Checked without an `await`, so the spinner has to be set synchronously by the dispatch.
    expect(isWaiting()).toBe(true);
    respond();
    await link;
    expect(isWaiting()).toBe(false);
    expect(toast).toHaveBeenCalledWith('sign_in_link_failed', 'error', expect.anything());
  });

  it.each([
    ['eve@acme.example', 8],
    ['K-1204', 9],
  ])('rejects a sign-in link for %s if the server signs in another account', async (userName, userID) => {
    const toast = vi.spyOn(toasts, 'showToast');
    const user = { id: 8, email: 'bob@acme.example', session_id: 'link' };
    responses['/api/one_time_token.json'] = json({ ms_response: { token: 'once' } });
    responses['/api/login_via_one_time_token.json'] = json({ ms_response: { user } });
    store.dispatch(setDomainUrlAsync('acme.example'));
    await store.dispatch(trySSOLogin({ sessionID: 's', userName, userID }));
    expect(AppNav.Get().SessionId).toBeFalsy();
    // `flat` joins the arguments of all messages into one list, so this finds the name wherever it
    // was sent.
    expect(hostMessages.flat()).not.toContain('setLoginCookie');
    // The server has already created the session 'link', so it has to be ended there although the
    // app never used it. The request may come after the sign-in has returned, hence the wait.
    await vi.waitFor(() => expect(requestsTo(LOGOUT).at(-1)).toMatchObject({ token: 'Bearer link' }));
    expect(toast).toHaveBeenCalledWith('sign_in_link_failed', 'error', expect.anything());
  });

  it('completes a sign-in by a link only after the two-factor check', async () => {
    const user = { id: 8, email: 'bob@acme.example', session_id: 'link' };
    // These settings turn the check on. The host window receives `auth_url` as its `url`.
    const configurations = { two_factor_auth: 'code', enable_two_fa_settings: 'true', auth_url: '/step' };
    responses['/api/one_time_token.json'] = json({ ms_response: { token: 'once' } });
    responses['/api/login_via_one_time_token.json'] = json({ ms_response: { user, configurations } });
    store.dispatch(setDomainUrlAsync('acme.example'));
    await store.dispatch(trySSOLogin({ sessionID: 's', userName: 'bob', userID: 8 }));
    expect(hostMessages.at(-1)).toEqual([
      'openTwofaWindow',
      { domain: 'acme.example', token: 'link', userId: 8, url: '/step' },
    ]);
    // The token is already known at this point, but the user counts as signed in only after the
    // check.
    expect([store.getState().auth.isLoggedIn, selectIsTwoFactorPending(store.getState())]).toEqual([false, true]);
    // Simulates a restart.
    KV.DomainConf = undefined;
    // An undefined state makes the reducer build its initial state again, as at a start of the
    // app. A restart must not let the user skip the check.
    expect(authReducer(undefined, { type: '@@INIT' }).isLoggedIn).toBe(false);
    store.dispatch(twofaSuccess());
    expect([store.getState().auth.isLoggedIn, location.hash]).toEqual([true, '#/home']);
    // After the check, the same simulated restart finds the user signed in, so the result must
    // have been stored and not just kept in the state.
    expect(authReducer(undefined, { type: '@@INIT' }).isLoggedIn).toBe(true);
  });

  it('loads the email address of a user who has signed in with their User ID', async () => {
    await store.dispatch(login('acme.example', 'K-1204', 'secret'));
    await store.dispatch(getMe());
    // The name typed at the sign-in, 'K-1204', is no email address, so the address can only come
    // from the loaded profile.
    expect(store.getState().auth.user?.email).toBe(ann.user.email);
  });

  it('a sign-in after an outage marks the server as reachable again', async () => {
    KV.isServerDown = true;
    await store.dispatch(login('acme.example', 'ann', 'secret'));
    expect(KV.isServerDown).toBe(false);
  });

  it('when the user cancels a sign-in, ignores the late response and ends the new session on the server', async () => {
    let respond = () => {};
    responses[PROFILE] = () => new Promise((resolve) => (respond = () => resolve(json(ann)())));
    const late = store.dispatch(login('acme.example', 'ann', 'secret'));
    // Waits until the sign-in has its tokens and is asking for the profile. A cancellation before
    // that would leave no session on the server to end.
    await vi.waitFor(() => expect(requestsTo(PROFILE)).toHaveLength(1));
    cancelSignIn();
    respond();
    await late;
    // A cancellation isn't a failure, so no error text may appear.
    expect(store.getState().auth).toMatchObject({ isLoggedIn: false, loginError: null });
    expect(AppNav.Get().SessionId ?? '').toBe('');
    await vi.waitFor(() => expect(requestsTo(LOGOUT)).toMatchObject([{ token: 'Bearer new' }]));
  });

  // The second sign-in is by the same user, ID 7, and keeps the list. The third gets ID 8 from the
  // profile, and this change of ID is what deletes the list. The typed names play no part in the
  // server's answers.
  it('deletes the list of open chats when another user signs in', async () => {
    await store.dispatch(login('acme.example', 'ann', 'secret'));
    localStorage.setItem('openChatIds', '["G1"]');
    await store.dispatch(login('acme.example', 'ann', 'secret'));
    expect(localStorage.getItem('openChatIds')).toBe('["G1"]');
    responses[PROFILE] = json({ user: { ...ann.user, id: 8 } });
    await store.dispatch(login('acme.example', 'bob', 'secret'));
    expect(localStorage.getItem('openChatIds')).toBeNull();
    expect(AppNav.Get().OldLoginId).toBe('8');
  });

  it('single sign-on returns to the app through a deep link if the server rejects a redirect to 127.0.0.1', async () => {
    // The server answers with status 200 but names another redirect address than the one
    // requested. That difference is how the app notices that its loopback address wasn't accepted.
    responses[INITIATE] = json({ authorization_url: 'https://idp', state: 's', app_redirect_uri: 'other' });
    const start = { businessId: 1, providerId: 2 };
    await expect(ssoInitiate('acme.example', start)).resolves.toMatchObject({ state: 's' });
    // The loopback address from the `ssoLoopbackStart` stub is tried first and the deep link
    // second. The stub gives the same answer to both, so the second answer must be accepted
    // without another attempt.
    expect(requestsTo(INITIATE).map(({ body }) => body.app_redirect_uri)).toEqual([
      'http://127.0.0.1:5000/sso-callback',
      'zazizivirudivova://sso-callback',
    ]);
  });

  it('tells the user when a single sign-on has expired', async () => {
    responses[EXCHANGE] = json({ error: { code: 'invalid_code' } }, 400);
    const sso = { businessId: 1, providerId: 2, code: 'c', state: 's' };
    // The failure reaches the caller as a rejection and the sign-in page through the store, both
    // with the same text.
    await expect(store.dispatch(loginSso('acme.example', sso))).rejects.toMatchObject({
      error: 'Your sign-in attempt expired. Please try again.',
    });
    expect(store.getState().auth.loginError).toBe('Your sign-in attempt expired. Please try again.');
  });
});

describe('the session', () => {
  // Runs after the outer `beforeEach`, so these tests start signed in as user 7 with the tokens
  // 'new' and 'renew'.
  beforeEach(() => store.dispatch(login('acme.example', 'ann', 'secret')));

  it('a user who does not want to stay signed in is signed out when the app starts, but not when a note opens in its own window', () => {
    AppNav.Set('staySignedIn', 'false');
    for (const [query, isLoggedIn] of [
      ['?noteWindow=12', true],
      ['?', false],
    ] as const) {
      // A newly opened window has an empty session storage, so each round starts with one.
      sessionStorage.clear();
      // Changes the query without loading a page. The reducer then builds its initial state under
      // the new address.
      history.replaceState(null, '', query);
      expect(authReducer(undefined, { type: 'start' })).toMatchObject({ isLoggedIn });
    }
  });

  it('uses a renewed token, unless the user has signed out in the meantime', async () => {
    // The response has no new refresh token, so the stored one, 'renew', must be kept.
    responses[REFRESH] = json({ access_token: 'newer' });
    await expect(AuthService.refresh()).resolves.toBe('newer');
    expect(store.getState().auth.sessionId).toBe('newer');
    expect(AppNav.Get().RefreshToken).toBe('renew');
    // Deliberately not awaited: the sign-out runs before the response arrives, and the late token
    // must not be stored.
    const late = AuthService.refresh();
    store.dispatch(AuthActions.logout());
    await expect(late).rejects.toMatchObject({ name: 'RefreshCancelledError' });
    expect(AppNav.Get().SessionId).toBe('');
  });

  it('uses the token that another window has renewed', async () => {
    // The storage now differs from the token in this window's state, 'new'. This is the sign that
    // another window has renewed it, so no request is needed.
    localStorage.setItem('SessionId', 'theirs');
    await expect(AuthService.refresh()).resolves.toBe('theirs');
    expect([store.getState().auth.sessionId, requestsTo(REFRESH).length]).toEqual(['theirs', 0]);
  });

  it('renews the session if both this window’s token and the one from another window have expired', async () => {
    localStorage.setItem('SessionId', 'theirs');
    responses[REFRESH] = json({ access_token: 'newer' });
    // Accepts the token 'newer' and nothing else. Both 'new' and 'theirs' get a 401, so taking
    // over the other window's token isn't enough and a renewal has to follow.
    responses['/api/v1/a'] = () => json({}, sent.at(-1)?.token === 'Bearer newer' ? 200 : 401)();
    const both = [transactions.getRequest('/api/v1/a', 'new'), transactions.getRequest('/api/v1/a', 'new')];
    await expect(Promise.all(both)).resolves.toHaveLength(2);
    // The two requests share one renewal, and the rejected tokens don't lead to a sign-out.
    expect([requestsTo(REFRESH).length, requestsTo(LOGOUT).length]).toEqual([1, 0]);
  });

  // `Retry-After` is in seconds and the error in milliseconds, so 5 becomes 5000. An answer with
  // status 200 but no token has its own code, and so has a request that never got an answer.
  it.each([
    [json({}, 429, { 'Retry-After': '5' }), { code: 'REFRESH_REJECTED', status: 429, retryAfterMs: 5000 }],
    [json({}, 403), { code: 'REFRESH_REJECTED', status: 403 }],
    [json({}), { code: 'REFRESH_BAD_RESPONSE' }],
    [() => Promise.reject(new TypeError('offline')), { code: 'REFRESH_NETWORK_ERROR' }],
  ])('when the token can’t be renewed, the error contains the reason', async (response, failure) => {
    responses[REFRESH] = response;
    await expect(AuthService.refresh()).rejects.toMatchObject(failure);
  });

  it('ends the session only once when several requests fail to renew it', async () => {
    responses[REFRESH] = json({}, 401);
    responses['/api/v1/a'] = json({}, 401);
    // Passes the failure to the common handler, which is where the session gets ended.
    const ask = () =>
      transactions.getRequest('/api/v1/a', 'new').catch((failure) => store.dispatch(handleCommonErr(failure, 'test')));
    await Promise.all([ask(), ask(), ask()]);
    // Three requests fail, but they share one renewal, and one sign-out request is sent instead of
    // three.
    expect([requestsTo(REFRESH).length, requestsTo(LOGOUT).length]).toEqual([1, 1]);
    expect(store.getState().auth.sessionExpired).toBe(true);
  });

  it.each([false, true])(
    'if the server is down during a sign-out, ends the session on the server after the outage (local storage cleared: %s)',
    async (clearAll) => {
      responses[LOGOUT] = () => Promise.reject(new TypeError('offline'));
      store.dispatch(AuthActions.logout(clearAll));
      // The first attempt starts with the sign-out but isn't awaited by it, so the test waits for
      // it to be recorded.
      await vi.waitFor(() => expect(requestsTo(LOGOUT)).toHaveLength(1));
      expect(AppNav.Get().RefreshToken).toBeFalsy();
      // A 429 means that the server hasn't ended the session, so the entry must survive both of
      // these attempts.
      responses[LOGOUT] = json({}, 429);
      await endSessionsOnServers();
      await endSessionsOnServers();
      responses[LOGOUT] = json({});
      // Counted only now, so the check doesn't depend on how many requests the failed attempts
      // sent.
      const asked = requestsTo(LOGOUT).length;
      await endSessionsOnServers();
      expect(requestsTo(LOGOUT)).toHaveLength(asked + 1);
      // Both tokens are still complete, even when the local storage was cleared in between.
      expect(requestsTo(LOGOUT).at(-1)).toMatchObject({ body: { refresh_token: 'renew' }, token: 'Bearer new' });
      // The successful attempt has removed the entry, so this call sends nothing more and no token
      // remains in the storage.
      await endSessionsOnServers();
      expect(requestsTo(LOGOUT)).toHaveLength(asked + 1);
      expect(JSON.stringify(localStorage)).not.toContain('renew');
    },
  );

  it('a sign-out deletes the user’s session, chats and people, even if the company’s address is no longer stored', () => {
    localStorage.setItem('chatsById', '{"G1":{}}');
    localStorage.setItem('peopleById', '{"7":{}}');
    AppNav.Delete('domain');
    // The checks below follow without an `await`, so the sign-out has to delete the local data
    // synchronously and not after the server's answer.
    store.dispatch(AuthActions.logout());
    expect(location.hash).toBe('#/login');
    expect(AppNav.Get()).toMatchObject({ SessionId: '', RefreshToken: '', UserID: '' });
    expect(localStorage.getItem('chatsById')).toBeNull();
    expect(hostMessages).toContainEqual(['loggedOut']);
    store.dispatch({ type: 'navigation/resetStates' });
    // The reset rebuilds the states after the deletion, so data left in the storage would show up
    // again here.
    expect(store.getState().auth).toMatchObject({ isLoggedIn: false, currentUserId: '' });
    expect(store.getState().peopleData.peopleById.size).toBe(0);
  });
});
