/*
 * Checks signing in to the mock server over HTTP: passwords, token renewal, single sign-on,
 * one-time tokens, a second step and password changes. Most tests share one tenant, where `open`
 * sends requests without a token and `profile` shows by its status whether a token is accepted.
 * They also share `clock`, which the refresh test moves forward by 17 minutes in total, so each
 * test obtains its own tokens instead of reusing earlier ones. The restart test is the exception:
 * it starts two servers of its own, one after the other.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { MINUTE_MS } from '../common/durations';
import { startTenant } from './startTenant';
import { requester, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';
import { trustTenantCertificate } from './testing/trustTenantCertificate';

/**
 * The tenant gets a function that reads this variable, so adding to it takes effect at once. In
 * between, the tenant's time stands still, and slow requests cannot blur the time limits tested
 * below.
 */
let clock = Date.now();
const tenant = tenantForTests({ now: () => clock });

const open = (line: string, body?: unknown) => requester(tenant.address)(line, body);
const profile = async (token: string) => (await requester(tenant.address, token)('GET /api/v1/auth/profile')).status;

// A wrong password and an unknown address must give the same status and code, so that the answer
// does not reveal which addresses exist. A successful response has no `error`, hence the expected
// code `undefined`.
test.each([
  ['the right password works', 'robin@acme.example', 'summit-trail-42', 200, undefined],
  ['the user id works', 'Robin', 'summit-trail-42', 200, undefined],
  ['a wrong password fails', 'robin@acme.example', 'guess', 401, 'invalid_credentials'],
  ['an unknown address fails', 'ghost@acme.example', 'guess', 401, 'invalid_credentials'],
  ['a locked account fails', 'grace@acme.example', 'counting-clouds-8', 423, 'account_locked'],
  ['a deactivated account fails', 'oliver@acme.example', 'gone-hiking-3', 403, 'USER_DEACTIVATED'],
])('signing in with %s', async (_, email, password, status, code) => {
  const response = await open('POST /api/v1/auth/login', { email, password });
  expect([response.status, response.body.error?.code]).toEqual([status, code]);
});

test('an expired access token can be refreshed, and the used refresh token soon stops working', async () => {
  const [account] = tenant.accounts;
  const first = (await open('POST /api/v1/auth/login', { email: account?.email, password: account?.password })).body;
  expect(await profile(first.access_token)).toBe(200);
  // The token was accepted at minute 0 and is refused at minute 15, so it may live for 15 minutes
  // at most.
  clock += 15 * MINUTE_MS;
  expect(await profile(first.access_token)).toBe(401);

  const renew = (token: string) => open('POST /api/v1/auth/refresh', { refresh_token: token });
  const second = (await renew(first.refresh_token)).body;
  expect(await profile(second.access_token)).toBe(200);
  // At minute 15 the first refresh token has just been used, but a repeated request with it still
  // succeeds. At minute 17 it fails, so this tolerance may last two minutes at most.
  expect((await renew(first.refresh_token)).status).toBe(200);
  clock += 2 * MINUTE_MS;
  expect((await renew(first.refresh_token)).status).toBe(401);
  // An access token must not pass as a refresh token, even though this one was issued only two
  // minutes ago.
  expect((await renew(second.access_token)).status).toBe(401);

  // This refresh token has not been used before, so the 401 after it results from the logout and
  // not from an earlier renewal.
  await open('POST /api/v1/auth/logout', { refresh_token: second.refresh_token });
  expect((await renew(second.refresh_token)).status).toBe(401);
});

test('an access token is only valid for its own company', async () => {
  const borealis = tenant.address.replace('acme', 'borealis');
  const login = { email: 'sam@shared.example', password: 'northern-lights-5' };
  const { access_token: token } = (await requester(borealis)('POST /api/v1/auth/login', login)).body;
  expect((await requester(borealis, token)('GET /api/v1/auth/profile')).body.business.name).toBe(
    'Borealis Cooperative',
  );
  // `profile` asks Acme, which must refuse the token that Borealis has just accepted.
  expect(await profile(token)).toBe(401);
});

test('when the mock server restarts, users stay signed in, and browsers still trust its certificate', async () => {
  const cacheFolder = mkdtempSync(join(tmpdir(), 'tenant-'));
  const before = await startTenant({ cacheFolder });
  let letGo = trustTenantCertificate(before);
  const send = await signInTo(before);
  letGo();
  // The first server has to release its port before the second one can listen on it.
  await before.stop();

  // `send` keeps the address and the token of the first server. It therefore needs the same port,
  // and the same folder so that the key which signed the token is loaded again.
  const after = await startTenant({ cacheFolder, port: before.port });
  letGo = trustTenantCertificate(after);
  expect((await send('GET /api/v1/auth/profile')).status).toBe(200);
  letGo();
  await after.stop();
  expect(after.spkiHash).toBe(before.spkiHash);
});

test('users can find their company by e-mail address or former domain, but not by an unknown name', async () => {
  const names = async (email: string) =>
    (await open('POST /api/v1/businesses/by_email', { email })).body.businesses.map(
      (each: { name: string }) => each.name,
    );
  expect(await names('robin@acme.example')).toEqual(['Acme Outdoor']);
  // `toEqual` also compares the order, so the companies must be listed in the order of the seed.
  expect(await names('sam@shared.example')).toEqual(['Acme Outdoor', 'Borealis Cooperative']);
  // An unknown address gives an empty list with this endpoint, whereas the two lookups by name and
  // domain answer with 404.
  expect(await names('ghost@acme.example')).toEqual([]);
  expect((await open('GET /api/v1/businesses/lookup?company_name=nothing')).status).toBe(404);
  expect((await open('GET /api/v1/auth/login_config?domain=nowhere.localhost')).status).toBe(404);

  // The port 9 is not the server's own. It must come back in the hosts, which shows that they are
  // built from the port in the query.
  const moved = (await open('GET /api/v1/auth/login_config?domain=acme-camping.localhost:9')).body.business;
  expect(moved.primary_host).toBe('acme.localhost:9');
  expect(moved.hosts).toEqual(['acme.localhost:9', 'acme-camping.localhost:9']);
});

async function startSignOn(providerId: number, redirectUri: string) {
  const attempt = { business_id: 7, provider_id: providerId, app_redirect_uri: redirectUri };
  return open('POST /api/v1/auth/sso/initiate', attempt);
}

/**
 * Plays the user in the browser: loads the provider's page, reads the hidden `attempt` from its
 * form and submits the form with the chosen account and answer. The redirect is not followed,
 * because its target is the client's return address, which is only read here. Without a `location`
 * header, `new URL` throws and the test fails.
 */
async function answerProvider(authorizationUrl: string, answer: string, account = 1): Promise<URL> {
  const page = await fetch(authorizationUrl).then((each) => each.text());
  expect(page).toContain('Continue');
  const attempt = /name="attempt" value="([^"]+)"/.exec(page)?.[1] ?? '';
  const body = new URLSearchParams({ attempt, account: String(account), answer });
  const result = await fetch(`${tenant.address}/sso/authorize`, { method: 'POST', body, redirect: 'manual' });
  return new URL(result.headers.get('location') ?? '');
}

test('the code from single sign-on works only once, and only for the same sign-in attempt', async () => {
  const loopback = 'http://127.0.0.1:5000/sso-callback';
  const started = (await startSignOn(31, loopback)).body;
  const back = await answerProvider(started.authorization_url, 'continue');
  expect(back.href.startsWith(`${loopback}?code=`)).toBe(true);
  expect(back.searchParams.get('state')).toBe(started.state);

  const exchange = (code: string | null, state: string) =>
    open('POST /api/v1/auth/sso/exchange', { business_id: 7, provider_id: 31, code, state });
  const done = await exchange(back.searchParams.get('code'), started.state);
  expect(await profile(done.body.access_token)).toBe(200);
  // The same code and state succeeded just before, so only the repeated use can cause this error.
  expect((await exchange(back.searchParams.get('code'), started.state)).body.error.code).toBe('invalid_code');

  // Every further case starts a new attempt, because the first code is used up and would fail with
  // `invalid_code` before showing anything about the state or the account.
  const second = (await startSignOn(31, loopback)).body;
  const { searchParams } = await answerProvider(second.authorization_url, 'continue');
  expect((await exchange(searchParams.get('code'), 'other')).body.error.code).toBe('invalid_state');

  const third = (await startSignOn(31, loopback)).body;
  const grace = await answerProvider(third.authorization_url, 'continue', 14);
  expect((await exchange(grace.searchParams.get('code'), third.state)).body.error.code).toBe('user_not_authorized');
});

test('single sign-on returns to the client, even when the user cancels it, and rejects an unknown return address', async () => {
  const started = (await startSignOn(31, 'zazizivirudivova://sso-callback')).body;
  const back = await answerProvider(started.authorization_url, 'cancel');
  expect(back.protocol).toBe('zazizivirudivova:');
  expect(back.searchParams.get('error')).toBe('access_denied');

  expect((await startSignOn(31, 'https://elsewhere.example/callback')).status).toBe(422);
  expect((await startSignOn(33, 'zazizivirudivova://sso-callback')).status).toBe(404);
  // This provider does not refuse the loopback address, but replaces it with the client's own
  // scheme. Callers must therefore use the address from the response, not the one they sent.
  const deepLinkOnly = await startSignOn(32, 'http://127.0.0.1:5000/sso-callback');
  expect(deepLinkOnly.body.app_redirect_uri).toBe('zazizivirudivova://sso-callback');
});

test('a one-time token signs the user in to another app or to the website', async () => {
  const query = 'user_email=robin%40acme.example&domain_url=acme.localhost&user_id=1';
  const { token } = (await open(`GET /api/one_time_token.json?${query}`)).body.ms_response;
  // Each call redeems the same token again. The first one returns a session id that works as an
  // access token, and the second one must fail.
  const use = () => open(`GET /api/login_via_one_time_token.json?login_token=${token}`);
  expect(await profile((await use()).body.ms_response.user.session_id)).toBe(200);
  expect((await use()).body.ms_errors.error.error_code).toBe('INVALID_TOKEN');

  const { webview_token: webToken } = (await (await signInTo(tenant))('POST /api/v1/auth/webview_token', {})).body;
  // `%2Fdashboard` is the encoded form of `/dashboard`, which must come back decoded as the
  // redirect's target.
  const opened = await open(`GET /m/login/native?token=${webToken}&return_to=%2Fdashboard`);
  expect([opened.status, opened.headers.get('location')]).toEqual([302, '/dashboard']);
});

test('some users must enter a code after a sign-in by link', async () => {
  const { searchParams } = new URL(tenant.signInLink);
  const query = new URLSearchParams({
    user_email: searchParams.get('u') ?? '',
    domain_url: 'acme.localhost',
    user_id: searchParams.get('i') ?? '',
  });
  const { token: once } = (await open(`GET /api/one_time_token.json?${query}`)).body.ms_response;
  const { user, configurations } = (await open(`GET /api/login_via_one_time_token.json?login_token=${once}`)).body
    .ms_response;
  // Asks the server each time instead of remembering the answer, since the session id stays the
  // same and only its state on the server changes.
  const isAsked = async () =>
    (await requester(tenant.address, user.session_id)('GET /api/webchatdata.json')).body.ms_response.user.do_2fa;
  const enter = async (code: string) => {
    // The form identifies the session by cookie, unlike `isAsked`, which passes the same id as a
    // token.
    const headers = { cookie: `_morel_session_id=${user.session_id}` };
    const body = new URLSearchParams({ code });
    await fetch(tenant.address + configurations.auth_url, { method: 'POST', headers, body, redirect: 'manual' });
    return isAsked();
  };
  // The elements are awaited from left to right, so the order matters: asked at first, still asked
  // after the wrong code, and no longer asked after the right one.
  expect([await isAsked(), await enter('1'), await enter('246810')]).toEqual([true, true, false]);
});

test('users must enter their current password to change it', async () => {
  const lena = tenant.accounts.find((account) => account.name === 'Lena Fischer');
  const send = await signInTo(tenant, lena);
  // This endpoint expects both passwords in Base64, for example `guess` as `Z3Vlc3M=`, while the
  // login below takes plain text. The change lasts in the shared tenant, so a later test could not
  // sign in with Lena's seeded password.
  const change = (from: string, to: string) =>
    send('PUT /api/users/change_password.json?t=1', {
      ms_request: { user: { old_password: btoa(from), new_password: btoa(to) } },
    });
  expect((await change('guess', 'new-password')).body.ms_errors.error.error_code).toBe('INVALID_PASSWORD');
  expect((await change(lena?.password ?? '', 'new-password')).body.ms_response).toEqual({});
  const login = { email: lena?.email, password: 'new-password' };
  expect((await open('POST /api/v1/auth/login', login)).status).toBe(200);
});
