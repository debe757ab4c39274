/*
 * Calls the operations of `tenant.control`, or the HTTP endpoint for them, and then checks with
 * requests or a raw socket what a client would notice. All tests share one tenant, so those that
 * start an outage also end it, and planned responses are used up within the test that sets them.
 */
import { once } from 'node:events';
import { connect as connectSocket } from 'node:net';
import { connect } from 'node:tls';
import { expect, test, vi } from 'vitest';
import { requester, signInTo } from '../testing/tenantClient';
import { tenantForTests } from '../testing/tenantForTests';

const tenant = tenantForTests();
/**
 * Needs no sign-in, so it also works as a probe during outages. It rejects when the port is
 * closed.
 */
const health = async () => (await requester(tenant.address)('GET /healthcheck')).status;

test('tests can make the server reject a request, or replace or delay its response', async () => {
  const send = await signInTo(tenant);
  tenant.control.rateLimit({ path: '/api/v1/chat/rooms', retryAfterSeconds: 30 });
  const limited = await send('GET /api/v1/chat/rooms');
  expect([limited.status, limited.headers.get('retry-after'), limited.headers.get('x-refused-by')]).toEqual([
    429,
    '30',
    'rate-limit',
  ]);
  tenant.control.answerNext({ path: '/api/v1/chat/rooms/*/messages', body: { messages: 'none' } });
  // The planned response is used once, so the same request gets the real messages on the next
  // line.
  expect((await send('GET /api/v1/chat/rooms/101/messages')).body).toEqual({ messages: 'none' });
  expect((await send('GET /api/v1/chat/rooms/101/messages')).body.messages).toBeInstanceOf(Array);

  tenant.control.answerNext({ path: '/healthcheck', delayMs: 60 });
  const start = performance.now();
  expect(await health()).toBe(200);
  // Allows 5 ms less than the planned 60 ms, because measured timer durations aren't exact.
  expect(performance.now() - start).toBeGreaterThan(55);
});

test('a message is stored only once when the client sends it again during a delay or after a lost response', async () => {
  const send = await signInTo(tenant);
  const post = (client_uuid: string) =>
    send('POST /api/v1/chat/rooms/101/messages', { body: client_uuid, client_uuid });
  const stored = async () => {
    const { body } = await send('GET /api/v1/chat/rooms/101/messages');
    // Keeps only texts such as "q1", so that other messages in room 101 don't affect the
    // comparison.
    return body.messages.map((message: { body: string }) => message.body).filter((text: string) => /^q\d$/.test(text));
  };
  // The clock is faked before the message is sent, so the 50 ms can't run out before the test has
  // seen the empty list.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  tenant.control.queueMessages({ delayMs: 50 });
  expect(await post('q1')).toMatchObject({ status: 202, body: { status: 'queued', client_uuid: 'q1', room_id: 101 } });
  // Repeats the request with the same `client_uuid` while the first one is still waiting. It is
  // accepted again, yet "q1" is stored only once later.
  expect([(await post('q1')).status, await stored()]).toEqual([202, []]);
  vi.advanceTimersByTime(50);
  vi.useRealTimers();
  expect(await stored()).toEqual(['q1']);
  tenant.control.answerNext({ path: '/api/v1/chat/rooms/*/messages', method: 'POST', status: 502, isCarriedOut: true });
  // The elements are evaluated from left to right. The first request stores "q2" but returns 502,
  // the retry returns 200, and the list then shows "q2" once.
  expect([(await post('q2')).status, (await post('q2')).status, await stored()]).toEqual([502, 200, ['q1', 'q2']]);
});

test('a simulated reply to a message goes to its thread in a channel, and quotes it in other rooms', async () => {
  const send = await signInTo(tenant);
  const answer = async (to: string) => {
    // The name of a channel leads to that channel, and the name of a person to Lena's direct chat
    // with them.
    const first = tenant.control.sendMessage({ from: 'Lena Fischer', to, text: 'One' });
    const { id, roomId } = tenant.control.sendMessage({ from: 'Lena Fischer', to, text: 'Two', replyTo: first.id });
    return (await send(`GET /api/v1/chat/rooms/${roomId}/messages/${id}`)).body.message;
  };
  expect(await answer('product-launch')).toMatchObject({ thread_only: true, parent: null });
  expect(await answer('Robin Hale')).toMatchObject({ in_thread: false, thread_only: false, parent: { body: 'One' } });
});

test('tests can expire access tokens, and make the next token refresh fail', async () => {
  const open = requester(tenant.address);
  const [account] = tenant.accounts;
  const login = { email: account?.email, password: account?.password };
  const { access_token: token, refresh_token } = (await open('POST /api/v1/auth/login', login)).body;
  tenant.control.expireAccessTokens();
  expect((await requester(tenant.address, token)('GET /api/v1/auth/profile')).status).toBe(401);
  // With 500 instead of the default 401, the refresh token stays usable, so the second attempt
  // below succeeds.
  tenant.control.refuseRefresh({ status: 500 });
  expect((await open('POST /api/v1/auth/refresh', { refresh_token })).status).toBe(500);
  expect((await open('POST /api/v1/auth/refresh', { refresh_token })).status).toBe(200);
  expect(tenant.control.received({ path: '/api/v1/auth/refresh' }).map((request) => request.status)).toEqual([
    500, 200,
  ]);
});

test('tests can start every kind of outage and end it again', async () => {
  await tenant.control.goDown({ kind: 503 });
  expect(await health()).toBe(503);
  await tenant.control.goDown({ kind: 'maintenance' });
  expect((await requester(tenant.address)('GET /healthcheck')).body).toContain('Temporarily Down for Maintenance');
  await tenant.control.goDown({ kind: 'refused' });
  // A closed port gives no response at all, so `fetch` itself fails and there is no status to
  // compare.
  await expect(health()).rejects.toThrow('fetch failed');
  await tenant.control.comeBack();
  expect(await health()).toBe(200);
});

test('closes the connection when a request arrives just after the start of an outage', async () => {
  // Opens the plain TCP connection before the outage. The TLS handshake follows only after the
  // outage has begun.
  const socket = connectSocket(tenant.port, '127.0.0.1');
  // The server accepts the connection before it responds to the next request.
  await health();
  // Not awaited yet, because the request has to arrive while the server is shutting down.
  const down = tenant.control.goDown({ kind: 'refused' });
  // The connection may end with an error, and without a listener that event would be thrown as an
  // uncaught exception.
  const client = connect({ socket, rejectUnauthorized: false }).on('error', () => {});
  client.write('GET /healthcheck HTTP/1.1\r\nhost: localhost\r\n\r\n');
  // If the server left the connection open, this would wait until the test times out.
  await once(client, 'close');
  await down;
  await tenant.control.comeBack();
  expect(await health()).toBe(200);
});

test('tests in another process can control the server over HTTP, if they know the control key', async () => {
  const send = requester(tenant.address);
  const request = {
    operation: 'sendMessage',
    options: { from: 'lena@acme.example', to: 'robin@acme.example', text: 'From outside' },
  };
  expect((await send('POST /__control', request)).status).toBe(403);
  const { body } = await send('POST /__control', request, { 'x-control-key': tenant.controlKey });
  const robin = await signInTo(tenant);
  const { messages } = (await robin(`GET /api/v1/chat/rooms/${body.roomId}/messages`)).body;
  expect(messages.at(-1)).toMatchObject({ id: body.id, body: 'From outside' });
});
