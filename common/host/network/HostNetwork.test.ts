/*
 * Sends real requests from `HostNetwork` through a test network that is opened once and shared by
 * all tests. A test decides how the server answers by assigning `respond`, and reads in
 * `company.visits` what has passed through the proxy. Before each test, the answer, the visits and
 * the tunnel status are reset, and changed environment variables are restored afterwards. Because
 * of this shared state, the tests must run one after the other.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { HostNetwork } from './HostNetwork';
import { COMPANY, openCompanyNetwork } from './testCompanyNetwork';

let company: Awaited<ReturnType<typeof openCompanyNetwork>>;
let respond: (request: IncomingMessage, response: ServerResponse) => void;

beforeAll(async () => {
  // The wrapper looks up `respond` for each request. Passing `respond` itself would hand over
  // undefined, because it is first assigned in `beforeEach`.
  company = await openCompanyNetwork((request, response) => respond(request, response));
});
afterAll(() => company.close());
beforeEach(() => {
  vi.stubEnv('SSL_CERT_FILE', company.authorities);
  company.visits.length = 0;
  company.proxyState.tunnelStatus = 200;
  // Echoes how the request arrived, so that a test can see whether the URL was a path or a full
  // address.
  respond = (request, response) => void response.end(`${request.method} ${request.headers.host} ${request.url}`);
});
afterEach(() => vi.unstubAllEnvs());

/** Returns a network with two proxies, of which the first can't be reached. */
const networkBehind = (place = company.proxyPlace) => new HostNetwork(async () => `PROXY 127.0.0.1:1; PROXY ${place}`);
const textOf = async (network: HostNetwork, address: string) => (await network.fetch(address)).text();

test('sends requests through the first reachable proxy and reuses the connection', async () => {
  // The proxy list from the resolver contains no login, so it has to come from this variable. The
  // "@" of the password is written as %40 and must be decoded before it is sent.
  vi.stubEnv('https_proxy', `http://ann:p%40ss@${company.proxyPlace}`);
  const network = networkBehind();
  expect(await textOf(network, `https://${COMPANY}/a`)).toBe(`GET ${COMPANY} /a`);
  expect(await textOf(network, `https://${COMPANY}/b`)).toBe(`GET ${COMPANY} /b`);
  expect(await textOf(network, 'http://files.company.example/c?d')).toBe(
    'GET files.company.example http://files.company.example/c?d',
  );
  const password = `Basic ${btoa('ann:p@ss')}`;
  // Two https requests have left a single CONNECT, so the second used the tunnel of the first. The
  // http request needs no tunnel and is sent to the proxy with its full address.
  expect(company.visits).toEqual([
    `CONNECT ${COMPANY}:443 ${password}`,
    `GET http://files.company.example/c?d ${password}`,
  ]);
});

test('requests to localhost use no proxy', async () => {
  // Port 0 lets the system choose a free port.
  const own = createServer((_request, response) => void response.end('own')).listen(0);
  const { port } = own.address() as AddressInfo;
  const resolveProxy = vi.fn();
  expect(await textOf(new HostNetwork(resolveProxy), `http://localhost:${port}/`)).toBe('own');
  expect(resolveProxy).not.toHaveBeenCalled();
  own.close();
});

test('reports a rejected proxy login without revealing the password', async () => {
  vi.stubEnv('https_proxy', `http://ann:secret@${company.proxyPlace}`);
  company.proxyState.tunnelStatus = 407;
  const onProxyLogin = vi.fn();
  const network = new HostNetwork(async () => `PROXY ${company.proxyPlace}`, onProxyLogin);
  // The pattern covers the whole message, so any addition, such as the proxy's address with the
  // login, would fail the test.
  await expect(network.fetch(`https://${COMPANY}/`)).rejects.toThrow(/^The proxy has refused the connection: 407$/);
  // Without a tunnel, the 407 arrives as an ordinary response. The request therefore resolves with
  // it, but the login is reported as well, which makes two calls.
  respond = (_request, response) => void response.writeHead(407).end();
  expect((await network.fetch('http://files.company.example/')).status).toBe(407);
  expect(onProxyLogin).toHaveBeenCalledTimes(2);
});

test('an aborted request ends at once, both while connecting and while the response is read', async () => {
  const reason = new Error('no longer wanted');
  const network = networkBehind();
  const closed = vi.fn();
  // The response is never ended, so the abort is certain to come while the body is still being
  // read.
  respond = (_request, response) => {
    response.on('close', closed);
    response.write('a part');
  };
  const reading = new AbortController();
  const { body } = await network.fetch(`https://${COMPANY}/`, { signal: reading.signal });
  const reader = body?.getReader();
  await reader?.read();
  reading.abort(reason);
  await expect(reader?.read()).rejects.toBe(reason);
  // Checks that the server's side is closed too, not only the reader. The server notices this a
  // moment later, hence the wait.
  await vi.waitFor(() => expect(closed).toHaveBeenCalled());

  company.proxyState.tunnelStatus = 0;
  const connecting = new AbortController();
  const request = await network.request(new URL(`https://${COMPANY}/`), { signal: connecting.signal });
  // Listens before the abort, because an "error" event without a listener would be thrown.
  const ended = new Promise((resolve) => request.on('error', resolve));
  // The first visit is the tunnel of the request above. The second shows that the proxy has
  // received the new CONNECT, so the abort comes while connecting.
  await vi.waitFor(() => expect(company.visits).toHaveLength(2));
  connecting.abort();
  expect(await ended).toMatchObject({ name: 'AbortError' });
});

test('a request fails when the response has an invalid status, or when the caller aborts during the proxy lookup', async () => {
  const statusOf = async (status: number) => {
    respond = (_request, response) => void response.writeHead(status).end();
    return (await networkBehind().fetch(`https://${COMPANY}/`)).status;
  };
  // A `Response` with status 205 must have null as its body, otherwise its constructor throws.
  expect(await statusOf(205)).toBe(205);
  // Node's server can send 999, but `Response` accepts only 200 to 599. The error has to reach the
  // caller as a rejection.
  await expect(statusOf(999)).rejects.toThrow('status');

  const unwanted = new AbortController();
  const reason = new Error('no longer wanted');
  // Aborts before there is a connection. A listener that is added to the signal after the lookup
  // would no longer be called, so the signal's state must be checked as well.
  const findWay = async () => {
    unwanted.abort(reason);
    return 'DIRECT';
  };
  const asking = new HostNetwork(findWay).fetch('http://files.company.example/', { signal: unwanted.signal });
  await expect(asking).rejects.toBe(reason);
});

test('requests follow redirects, unpack compressed responses, and fail when the connection breaks', async () => {
  const seen: unknown[] = [];
  respond = ({ url, headers }, response) => {
    seen.push([headers.host, url, headers.authorization, headers.range]);
    if (url === '/moved')
      response.writeHead(302, { location: 'https://chat.company.example:8443/packed' }).end('Moved');
    else if (url === '/packed') response.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync('content'));
    else response.writeHead(200, { 'content-length': 9 }).write('half', () => response.destroy());
  };
  const network = networkBehind();
  const headers = { authorization: 'Bearer s', range: 'bytes=0-' };
  const moved = await network.fetch(`https://${COMPANY}/moved`, { headers });
  expect(await moved.text()).toBe('content');
  // The other port makes the redirect's target a different origin, so `authorization` is left out
  // there, while `range` is kept.
  expect(seen).toEqual([
    [COMPANY, '/moved', 'Bearer s', 'bytes=0-'],
    [`${COMPANY}:8443`, '/packed', undefined, 'bytes=0-'],
  ]);
  expect((await network.fetch(`https://${COMPANY}/moved`, { redirect: 'manual' })).status).toBe(302);
  // The response announces 9 bytes but breaks off after 4. The headers have arrived by then, so
  // `fetch` succeeds and only reading the body fails.
  const broken = await network.fetch(`https://${COMPANY}/broken`);
  await expect(broken.text()).rejects.toThrow();
});
