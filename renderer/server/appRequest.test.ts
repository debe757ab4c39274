// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { z } from 'zod';
import { KV } from '../foundation/KV';
import { lateBound } from '../foundation/lateBound';
import { AppNav } from '../foundation/session/AppNav';
import { AppRequestError, appRequest, toAppRequestError } from './appRequest';

const fetchMock = vi.fn<(address: string, init: RequestInit) => Promise<Response>>();
/**
 * A string is sent as it is, anything else as JSON. Each call of the mock returns the same
 * `Response`, whose body can be read only once, so call `gives` again before the next request that
 * reads it.
 */
const gives = (status: number, body: unknown) =>
  fetchMock.mockResolvedValue(new Response(typeof body === 'string' ? body : JSON.stringify(body), { status }));
const schema = z.object({ id: z.number() });
/**
 * Turns the rejection into a plain list that `toEqual` can compare. A request that wrongly
 * succeeds gives a string, so the test fails instead of passing unnoticed.
 */
const failure = (asked: Promise<unknown>) =>
  asked.then(
    () => 'it succeeded',
    ({ message, status, code }: AppRequestError) => [message, status, code],
  );

const UNREACHABLE = 'The server could not be reached. Please try again.';
const UNSUPPORTED = 'This app received an unsupported response. Refresh or open it in your browser.';
const FAILED = 'Unable to complete this request. Please try again.';

// The tests share the mock, `AppNav` and `KV`. One of them sets `KV.isServerDown`, which would
// otherwise carry over into later tests, and `mockReset` also clears the calls that are counted.
beforeEach(() => {
  fetchMock.mockReset();
  vi.stubGlobal('fetch', fetchMock);
  AppNav.Set('domain', 'acme.example.com');
  KV.isServerDown = false;
  lateBound.setStore({ dispatch() {} } as never);
});

// An error response keeps its HTTP status, but a response that doesn't match the schema gets
// status 0, although it arrived with 200. A missing code becomes an empty string.
it.each<[string, number, unknown, unknown]>([
  ['a message with a code', 404, { error: { code: 'gone', message: 'It is gone.' } }, ['It is gone.', 404, 'gone']],
  ['a message without a code', 422, { error: 'Not on a Sunday.' }, ['Not on a Sunday.', 422, '']],
  ['no message', 500, {}, [FAILED, 500, '']],
  ['a server that is down', 504, '', [UNREACHABLE, 504, '']],
  ['a response that does not match the schema', 200, { name: 'x' }, [UNSUPPORTED, 0, '']],
])('turns a failed POST into an error with message, status and code: %s', async (_name, status, body, told) => {
  gives(status, body);
  expect(await failure(appRequest('/a', 't', schema, 'post', {}))).toEqual(told);
});

it('rejects with a message for the user when a GET request fails or the server is down', async () => {
  gives(403, { error: { message: 'Not yours.' } });
  expect(await failure(appRequest('/a', 't', schema))).toEqual(['Not yours.', 403, '']);
  // From here on, requests fail without reaching `fetch`, whatever their method: the count below
  // stays at 1, from the 403.
  KV.isServerDown = true;
  expect(await failure(appRequest('/a', 't', schema))).toEqual([UNREACHABLE, 0, '']);
  expect(await failure(appRequest('/a', 't', schema, 'patch', {}))).toEqual([UNREACHABLE, 0, '']);
  expect(fetchMock).toHaveBeenCalledTimes(1);
});

it('sends the idempotency key of a request, and returns only the response fields that the schema declares', async () => {
  gives(200, { id: 1, more: 2 });
  expect(await appRequest('/a', 't', schema, 'post', { b: 1 }, 'key-1')).toEqual({ id: 1 });
  gives(200, { id: 1 });
  // An empty key must leave the header out, which is why the second entry of `keys` is undefined.
  await appRequest('/a', 't', schema, 'post', { b: 1 }, '');
  const keys = fetchMock.mock.calls.map(([, init]) => (init.headers as Record<string, string>)['Idempotency-Key']);
  expect(keys).toEqual(['key-1', undefined]);
});

it('accepts an empty response if the schema allows this', async () => {
  fetchMock.mockResolvedValue(new Response(null, { status: 204 }));
  expect(await appRequest('/a', 't', z.unknown(), 'delete')).not.toBe(undefined);
});

// A status counts only if it is a number: `'failed'` becomes 0, and the error's own text is used
// instead of `data`. With 409, message and code come from `data.error`. If the message isn't text,
// such as 5, the general one is used and the code is dropped too.
it.each<[unknown, unknown]>([
  ['a text', [FAILED, 0, '']],
  [{ status: 'failed', data: { error: 'not looked at' }, error: 'own' }, ['own', 0, '']],
  [{ status: 409, data: { error: { code: 'stale_event', message: 'Changed.' } } }, ['Changed.', 409, 'stale_event']],
  [{ error: { message: 5, code: 'odd' } }, [FAILED, 0, '']],
  [new AppRequestError('as it is', 1, 'c'), ['as it is', 1, 'c']],
])('reads the message, status and code of the error %j', (thrown, told) => {
  const { message, status, code } = toAppRequestError(thrown);
  expect([message, status, code]).toEqual(told);
});
