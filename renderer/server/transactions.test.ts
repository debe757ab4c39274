// @vitest-environment jsdom
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { KV } from '../foundation/KV';
import { lateBound } from '../foundation/lateBound';
import { AppNav } from '../foundation/session/AppNav';
import { endSession } from '../foundation/session/sessionLife';
import { transactions } from './transactions';
import { clearRefusalHolds } from './transport/rateLimit';

/**
 * A string body is passed on unchanged, so a test can return HTML or JSON text written by hand.
 * Other bodies are serialised, and without a body the response contains `{}`.
 */
const responseWith = (status: number, body: unknown = {}, headers: Record<string, string> = {}) =>
  new Response(typeof body === 'string' ? body : JSON.stringify(body), { status, headers });

const fetchMock = vi.fn<(address: string, init: RequestInit) => Promise<Response>>();
const refresh = vi.fn<() => Promise<string>>();
/**
 * Every action that reaches the store, in order. The test of a refused refresh compares the whole
 * list, so an extra or repeated action makes it fail.
 */
const dispatched: unknown[] = [];
/**
 * The result includes the scheme, so tests compare it with `Bearer new`, not with `new`.
 */
const tokenOf = (init: RequestInit) => (init.headers as Record<string, string>).Authorization;

// The session, the waiting times after a 429 and `KV` live in modules and outlast a single test,
// so they are reset here.
beforeEach(() => {
  endSession();
  // A waiting time left over from an earlier 429 would make a GET request reject before it reaches
  // `fetchMock`.
  clearRefusalHolds();
  fetchMock.mockReset();
  refresh.mockReset();
  dispatched.length = 0;
  vi.stubGlobal('fetch', fetchMock);
  AppNav.Set('domain', 'acme.example.com');
  // The outage test sets this to true and leaves it so. Without this line, the tests after it
  // would send nothing.
  KV.isServerDown = false;
  lateBound.setAuthService({ refresh } as never);
  lateBound.setAuthActions({
    notifySessionExpired: (text: string) => ({ type: 'expired', text }),
    logout: (clearAll: boolean) => ({ type: 'logout', clearAll }),
  } as never);
  // `dispatch` only records actions and no reducer runs, so `sessionId` is still `old` after a
  // refresh. A test that passes `old` as its token therefore matches the store.
  lateBound.setStore({
    getState: () => ({ auth: { sessionId: 'old' } }),
    dispatch: (action: unknown) => dispatched.push(action),
  } as never);
});

describe('an expired token', () => {
  /** Accepts only requests with the refreshed session token. */
  const serverWithNewToken = async (_address: string, init: RequestInit) =>
    tokenOf(init) === 'Bearer new' ? responseWith(200, { ms_response: { ok: true } }) : responseWith(401);

  // The ten paths differ, so the single refresh can't be explained by equal GET requests sharing
  // one response. Each request has to wait for the same refresh and then repeat itself with `new`.
  it('refreshes an expired token once for ten requests, and all of them succeed', async () => {
    fetchMock.mockImplementation(serverWithNewToken);
    refresh.mockImplementation(async () => 'new');
    const paths = Array.from({ length: 10 }, (_, index) => `/api/v1/chat/rooms/${index}`);
    const responses = await Promise.all(paths.map((path) => transactions.getRequest(path, 'old')));
    expect(responses).toEqual(Array(10).fill({ ok: true }));
    expect(refresh).toHaveBeenCalledTimes(1);
  });

  it('does not refresh the token again when an older request returns a 401 after the refresh', async () => {
    // The promise callback below runs at once and replaces this empty function, so `respondLate`
    // already releases the request when it is called.
    let respondLate = () => {};
    const late = new Promise<void>((resolve) => {
      respondLate = resolve;
    });
    fetchMock.mockImplementation(async (address, init) => {
      // Holds back only the first attempt. The repeated request carries `Bearer new` and passes
      // without waiting.
      if (address.includes('/late') && tokenOf(init) === 'Bearer old') await late;
      return serverWithNewToken(address, init);
    });
    refresh.mockImplementation(async () => 'new');
    // Not awaited, so that it goes out with `old` and stays open while the next request refreshes
    // the token. Its 401 arrives when a newer token already exists, and the request must use that
    // one.
    const lateRead = transactions.getRequest('/api/v1/late', 'old');
    await transactions.getRequest('/api/v1/a', 'old');
    respondLate();
    await expect(lateRead).resolves.toEqual({ ok: true });
    expect(refresh).toHaveBeenCalledTimes(1);
  });

  it('refreshes the token again if the computer sleeps until the new token has expired too', async () => {
    // Only `Date` is faked. Promises and real timers go on as usual, while `setSystemTime` can
    // move the clock without any waiting.
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    refresh.mockResolvedValueOnce('slept').mockResolvedValueOnce('new');
    fetchMock.mockImplementation(async (address, init) => {
      // The clock jumps by 30 minutes while the request with the first new token is under way. The
      // 401 that follows must lead to a second refresh, which returns `new`.
      if (tokenOf(init) === 'Bearer slept') vi.setSystemTime(Date.now() + 1_800_000);
      return serverWithNewToken(address, init);
    });
    await expect(transactions.getRequest('/api/v1/a', 'old')).resolves.toEqual({ ok: true });
  });

  it('does not repeat a slow request forever if the server refuses each new token', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    refresh.mockResolvedValue('refused');
    fetchMock.mockImplementation(async () => {
      vi.setSystemTime(Date.now() + 100_000);
      // The mock records a call before it runs this function, so the length is 1 during the first
      // call. Calls 1 to 8 get a 401 and the ninth a 200. A client that keeps repeating would thus
      // succeed and fail the test, instead of hanging it.
      return responseWith(fetchMock.mock.calls.length < 9 ? 401 : 200);
    });
    await expect(transactions.getRequest('/api/v1/a', 'old')).rejects.toMatchObject({
      errorType: 'AUTHENTICATION_ERROR',
    });
  });

  // The 401 belongs to a session that is already over, so it must cause neither a refresh nor a
  // second attempt. The error type also differs from the one for a session that the server has
  // refused.
  it('if the session ends during a request, a 401 for this request does not sign out the next user', async () => {
    fetchMock.mockImplementation(async () => {
      endSession();
      return responseWith(401);
    });
    await expect(transactions.postRequest('/api/v1/a', {}, 'old')).rejects.toMatchObject({
      errorType: 'SESSION_REFRESH_UNAVAILABLE',
    });
    expect(refresh).not.toHaveBeenCalled();
    expect(fetchMock).toHaveBeenCalledTimes(1);
  });

  it('ends the session only once if the server refuses to refresh the token', async () => {
    fetchMock.mockImplementation(async () => responseWith(401));
    refresh.mockRejectedValue({ code: 'REFRESH_REJECTED', status: 401 });
    const requests = ['/api/v1/a', '/api/v1/b', '/api/v1/c'].map((path) => transactions.getRequest(path, 'old'));
    const outcomes = await Promise.allSettled(requests);
    // A fulfilled request gives `false` here, so an unexpected success also fails the comparison.
    expect(outcomes.map((outcome) => outcome.status === 'rejected' && outcome.reason.errorType)).toEqual(
      Array(3).fill('AUTHENTICATION_ERROR'),
    );
    expect(dispatched.map((action) => (action as { type: string }).type)).toEqual(['expired', 'logout']);
  });

  it('keeps the user signed in while the server limits the number of token refreshes', async () => {
    fetchMock.mockImplementation(async () => responseWith(401));
    // Same code as in the previous test, but with the status 429 instead of 401. The status
    // decides whether the session ends.
    refresh.mockRejectedValue({ code: 'REFRESH_REJECTED', status: 429, retryAfterMs: 30_000 });
    const unavailable = { errorType: 'SESSION_REFRESH_UNAVAILABLE', status: 401 };
    await expect(transactions.getRequest('/api/v1/a', 'old')).rejects.toMatchObject(unavailable);
    // `catch` turns the rejection into a value, so that several of its properties can be checked.
    // The second request must fail without another refresh.
    const second = (await transactions.getRequest('/api/v1/a', 'old').catch((error) => error)) as {
      retryAfterMs: number;
    };
    expect(second).toMatchObject(unavailable);
    // The remaining time counts down from 30,000, so the limit leaves one second for the test
    // itself.
    expect(second.retryAfterMs).toBeGreaterThan(29_000);
    expect(refresh).toHaveBeenCalledTimes(1);
    expect(dispatched).toEqual([]);
  });

  it('does not repeat a request with the new token if the user signs out during the refresh', async () => {
    fetchMock.mockImplementation(serverWithNewToken);
    refresh.mockImplementation(async () => {
      endSession();
      return 'new';
    });
    // The server would accept `new`, so a repeated request would resolve and fail this test.
    await expect(transactions.getRequest('/api/v1/a', 'old')).rejects.toMatchObject({
      errorType: 'SESSION_REFRESH_UNAVAILABLE',
    });
    expect(fetchMock).toHaveBeenCalledTimes(1);
  });

  // If a 401 from the refresh path started a refresh, refreshing could set itself off again.
  it.each([
    ['/api/v1/auth/refresh', 'old'],
    ['/api/v1/auth/logout', 'old'],
    ['/api/v1/chat/rooms', ''],
  ])('does not refresh the session when %s returns a 401 for the token "%s"', async (path, token) => {
    fetchMock.mockImplementation(async () => responseWith(401));
    await expect(transactions.getRequest(path, token)).rejects.toMatchObject({ errorType: 'AUTHENTICATION_ERROR' });
    expect(refresh).not.toHaveBeenCalled();
  });
});

describe('responses', () => {
  // The maintenance page has the status 200 and is recognised by its text, whereas the 504 is
  // recognised by its status. For the 422, the rejection is the response's body itself.
  it.each([
    ['the maintenance page', responseWith(200, 'Temporarily Down for Maintenance'), { errorType: 'SERVER_DOWN_ERROR' }],
    ['a gateway timeout', responseWith(504), { errorType: 'SERVER_DOWN_ERROR' }],
    [
      'a response with the status 200 that contains an error',
      responseWith(200, { ms_errors: { error: { error_code: 'WP', message: 'x' } } }),
      { errorType: 'WP', error: 'x' },
    ],
    [
      'a response with an error code',
      responseWith(422, { error: { code: 'too_long' } }),
      { error: { code: 'too_long' } },
    ],
  ])('rejects with the server’s error for %s', async (_name, response, expected) => {
    fetchMock.mockResolvedValue(response);
    await expect(transactions.postRequest('/api/v1/a', {}, 't')).rejects.toMatchObject(expected);
  });

  it('returns the content of a successful response', async () => {
    fetchMock.mockResolvedValue(responseWith(200, { ms_errors: null, ms_response: { id: 1 } }));
    await expect(transactions.getRequest('/api/v1/a', 't')).resolves.toEqual({ id: 1 });
  });

  it('after a 500 without an error message, a change rejects and a GET request resolves to undefined', async () => {
    // Creates a new response for each call, because a response body can be read only once and this
    // test sends two requests.
    fetchMock.mockImplementation(async () => responseWith(500, '<html>'));
    await expect(transactions.deleteRequest('/api/v1/a', 't')).rejects.toMatchObject({ errorType: 'UE', status: 500 });
    await expect(transactions.getRequest('/api/v1/a', 't')).resolves.toBeUndefined();
  });

  it('when no response arrives, rejects with an error whose cause is the network error', async () => {
    const cause = new TypeError('Failed to fetch');
    fetchMock.mockRejectedValue(cause);
    const error = (await transactions.getRequest('/api/v1/a', 't').catch((failure) => failure)) as Error;
    expect(error).toBeInstanceOf(Error);
    expect(error.cause).toBe(cause);
  });
});

// A GET request resolves to undefined, but a change must reject, or it would look applied.
// `postOrFind` relies on nothing being sent during an outage.
it('sends nothing while the server is down', async () => {
  KV.isServerDown = true;
  await expect(transactions.getRequest('/api/v1/a', 't')).resolves.toBeUndefined();
  await expect(transactions.postRequest('/api/v1/a', {}, 't')).rejects.toThrow('down');
  expect(fetchMock).not.toHaveBeenCalled();
});

it('after a 429, sends no GET request for the same data during the requested waiting time', async () => {
  fetchMock.mockImplementation(async () => responseWith(429, {}, { 'retry-after': '20' }));
  await expect(transactions.getRequest('/api/v1/rooms?page=1', 't')).rejects.toMatchObject({ retryAfterMs: 20_000 });
  // Only the query differs from the first request, so both count as the same data. This one
  // rejects with a 429 although `fetchMock` isn't called again.
  await expect(transactions.getRequest('/api/v1/rooms?page=2', 't')).rejects.toMatchObject({ status: 429 });
  expect(fetchMock).toHaveBeenCalledTimes(1);
});

it('adds the current time to the URL of a request only if the request has no idempotency key', async () => {
  fetchMock.mockImplementation(async () => responseWith(200));
  await transactions.postRequest('/api/v1/tasks', {}, 't', null, false, { 'idempotency-key': 'k' });
  // A key that consists only of a space counts as missing, so this URL gets the `tsp` parameter.
  await transactions.postRequest('/api/v1/tasks', {}, 't', null, false, { 'idempotency-key': ' ' });
  expect(fetchMock.mock.calls.map(([address]) => address.includes('tsp='))).toEqual([false, true]);
});

it.each([200, 500])('logs requests, but never the text of a search (status %s)', async (status) => {
  const lines: string[] = [];
  const write = (...values: unknown[]) => void lines.push(values.join(' '));
  // The app's log and the console write to the same list, so the search text is found whichever
  // way it is logged.
  KV.api = { log: { info: write, warn: write, error: write, debug: write } } as never;
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(write);
  fetchMock.mockResolvedValue(responseWith(status));
  await transactions.getRequest('/api/v1/chat/search?q=layoffs%20in%20May&page=2', 'T').catch(() => {});
  vi.restoreAllMocks();
  // Shows that the request was logged at all. With an empty log, the next check would pass without
  // proving anything.
  expect(lines.join('\n')).toMatch(/search\?q=…&page=2/);
  expect(lines.join('\n')).not.toContain('layoffs');
});

// The second case contains the accent as a JSON escape of six characters, which becomes an accent
// only when parsed. The limit must hold for both spellings.
it.each([
  ['/api/v1/chat/rooms', '\u0301', 8],
  ['/api/v1/chat/rooms', String.raw`\u0301`, 8],
  // Notes keep all accents. The user's next edit would otherwise save the note without them.
  ['/api/v1/ai_notepad/meetings', '\u0301', 99],
])('leaves at most eight accents on a letter, except in notes (path %s, accent "%s")', async (path, accent, left) => {
  // The letter gets 4 accents, a zero-width joiner and 95 more accents. The joiner must not
  // restart the count: with a limit of 8, 4 accents remain on each side of it. In notes, all 99
  // remain.
  fetchMock.mockResolvedValue(responseWith(200, `{"name":"e${accent.repeat(4)}\u200d${accent.repeat(95)}"}`));
  await expect(transactions.getRequest(path, 't')).resolves.toEqual({
    name: `e${'\u0301'.repeat(4)}\u200d${'\u0301'.repeat(left - 4)}`,
  });
});
