/*
 * Tests the drive client's address checks, its reading of responses and its streaming of file
 * parts, by sending real requests to one test server that all the tests share. `fail` sets the
 * answers that the server gives next, while `asked` and `sessions` show what has reached it.
 * Because this state is shared, a test that checks `asked` has to empty it first.
 */
import { randomBytes } from 'node:crypto';
import { symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { temporaryFolder } from '../../testing/temporaryFolder';
import { TestDriveServer } from '../testDriveServer';
import { openForSending, ReadAhead } from '../uploads/ReadAhead';
import { normalizeDriveOrigin } from './driveOrigin';
import type { NativeDriveError } from './NativeDriveError';
import { nativeDriveRequest, type StreamedBody } from './nativeDriveClient';

const server = new TestDriveServer();
beforeAll(() => server.start());
afterAll(() => server.stop());

// Parsing lowercases the scheme and host and drops 443, the default port of HTTPS. Plain HTTP
// passes here only because these hosts are loopback addresses.
it.each([
  ['HTTPS://Acme.Example:443', 'https://acme.example'],
  ['http://localhost:3000/', 'http://localhost:3000'],
  ['http://[::1]:1', 'http://[::1]:1'],
])('the address %s has the origin %s', (text, origin) => expect(normalizeDriveOrigin(text)).toBe(origin));

// Each address breaks one rule: HTTP to a host that isn't loopback, a path, a user name, a bare
// "?" or "#", another protocol, and text that isn't a URL.
it.each([
  'http://acme.example',
  'https://acme.example/x',
  'https://a@acme.example',
  'https://acme.example?',
  'https://acme.example#',
  'ftp://acme.example',
  'acme',
])('the drive client rejects the server address %s', (text) =>
  expect(() => normalizeDriveOrigin(text)).toThrow('Invalid server address.'),
);

const path = '/api/v1/drive/x';
const ask = (more = {}, to = path, method: 'GET' | 'POST' = 'GET') =>
  nativeDriveRequest(server.session(more), to, method);

it('the drive client sends nothing to other servers, and no changes when the user has only read access', async () => {
  server.asked.length = 0;
  // The first two resolve to another origin although their paths start with `/api/v1/`. The third
  // stays on the server but resolves to `/admin`, so the prefix must be checked after resolving.
  for (const address of ['//evil.example/api/v1/x', 'https://evil.example/api/v1/', '/api/v1/../../admin'])
    await expect(ask({}, address)).rejects.toMatchObject({ code: 'invalid_endpoint' });
  // The address is valid here, so only the missing write access can cause the refusal.
  await expect(ask({ canWrite: false }, path, 'POST')).rejects.toMatchObject({ status: 403, code: 'forbidden' });
  expect(server.asked).toEqual([]);
});

const soon = () => new Date(Date.now() + 60_000).toUTCString();
// An error may be a string or an object with its own code and message. A body that is an array
// counts as having neither, so the default message is used. The wait of "120" seconds becomes
// 120,000 ms, and "soon", which is neither a number nor a date, becomes 0. The last body is one
// byte over the 4 MiB limit.
it.each([
  [404, '{"error":"Gone away"}', {}, { message: 'Gone away', code: 'refused' }],
  [409, '{"error":{"code":"conflict","message":"Newer"}}', {}, { message: 'Newer', code: 'conflict', status: 409 }],
  [403, '[]', {}, { message: 'Drive refused this operation.' }],
  [429, '{"code":"slow"}', { 'retry-after': '120' }, { code: 'slow', retryAfterMs: 120_000 }],
  [503, '', { 'retry-after': 'soon' }, { status: 503, retryAfterMs: 0 }],
  [502, '<html>', {}, { status: 502, code: 'network', message: 'Drive returned an unexpected response.' }],
  [200, ' '.repeat(4 * 1024 ** 2 + 1), {}, { status: 502, message: 'Drive response was too large.' }],
])(
  'the drive client reads the error from a response with status %i and the body %.40s',
  async (status, body, headers, failure) => {
    server.fail(/./, { status, body, headers });
    await expect(ask()).rejects.toMatchObject(failure);
  },
);

it('the drive client accepts a retry time that is given as a date, and responses that are empty or very long', async () => {
  server.fail(/./, { status: 429, headers: { 'retry-after': soon() } }, { status: 204, body: '' });
  const refusal = (await ask().catch((error) => error)) as NativeDriveError;
  // `toUTCString` drops the milliseconds and the request takes time, so slightly less than 60,000
  // remains.
  expect(refusal.retryAfterMs).toBeGreaterThan(50_000);
  expect(await ask()).toEqual({});
  // Exactly 4 MiB, the largest size that is still accepted. JSON ignores the trailing spaces,
  // which leaves the number 1.
  server.fail(/./, { status: 200, body: `1${' '.repeat(4 * 1024 ** 2 - 1)}` });
  expect(await ask()).toBe(1);
});

it('the drive client sends exactly the requested parts of a file, and refuses to send a symbolic link', async () => {
  const folder = temporaryFolder();
  const bytes = randomBytes(5_000_000);
  const filePath = join(folder, 'a');
  writeFileSync(filePath, bytes);
  symlinkSync(filePath, join(folder, 'link'));
  // The link points to a readable file, so it is refused only for being a link.
  await expect(openForSending(join(folder, 'link'))).rejects.toMatchObject({ code: 'invalid_file' });
  const session = server.session({ maxBytes: 10_000_000 });
  const given = { purpose: 'drive', filename: 'a', byte_size: 4_999_990, context: {} };
  const { upload_session } = (await nativeDriveRequest(session, '/api/v1/uploads/sessions', 'POST', given)) as {
    upload_session: { token: string };
  };
  const send = (number: number, body: StreamedBody, signal?: AbortSignal) =>
    nativeDriveRequest(
      session,
      `/api/v1/uploads/sessions/${upload_session.token}/parts/${number}`,
      'PUT',
      body,
      signal,
    );

  const file = await openForSending(filePath);
  // The last range extends past the end of the file, so sending it must fail.
  const { next } = new ReadAhead(file, [
    { start: 7, end: 3_999_999 },
    { start: 4_500_000, end: 4_600_000 },
    { start: 4_900_000, end: 5_000_000 },
  ]);
  const heard: number[] = [];
  // All three sends take their chunks from the same `next`, so they must run one after another in
  // the order of the ranges. `end` is inclusive: 7 to 3,999,999 makes 3,999,993 bytes.
  await send(1, { size: 3_999_993, next, progress: (sent) => heard.push(sent) });
  await send(2, { size: 100_001, next, progress: () => {} });
  const { parts } = server.sessions.get(upload_session.token) ?? {};
  // `subarray` excludes its end, so the expected slices end one byte after the ranges do.
  expect(parts?.get(1)?.equals(bytes.subarray(7, 4_000_000))).toBe(true);
  expect(parts?.get(2)?.equals(bytes.subarray(4_500_000, 4_600_001))).toBe(true);
  // Progress counts the bytes sent so far: 512 KiB after the first chunk, the full size after the
  // last.
  expect([heard[0], heard.at(-1)]).toEqual([524_288, 3_999_993]);
  await expect(send(3, { size: 100_001, next, progress: () => {} })).rejects.toMatchObject({
    code: 'file_unavailable',
  });

  const abort = new AbortController();
  const again = new ReadAhead(file, [{ start: 0, end: 4_999_999 }]);
  const stopped = { size: 5_000_000, next: again.next, progress: () => abort.abort() };
  // The first progress call aborts the request in the middle of the body. The client checks the
  // signal before it looks at the error, so the broken connection is reported as a cancellation.
  await expect(send(4, stopped, abort.signal)).rejects.toThrow('Cancelled.');
  // Both readers use this handle, so it is closed only after the last send has settled.
  await file.close();
});
