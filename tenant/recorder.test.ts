/*
 * Checks the recorder API of a test tenant over HTTP: who can see a recording, how an upload is
 * received, and what the list and status report afterwards. An upload has three steps in a fixed
 * order: `media/init` announces the size and MD5 checksum and returns an address, a PUT sends the
 * bytes there, and `media/complete` hands the recording over for processing. `upload` bundles
 * these steps for screenshots, while the video test takes them one at a time to try failures in
 * between.
 */
import { createHash, randomBytes } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import * as schemas from '../renderer/server/apiSchemas/recorder';
import { companies } from './seed';
import { type Send, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

const [acme] = companies;
/**
 * Keeps the first company's seed but replaces its recordings, so the tests know exactly which ones
 * exist at the start.
 */
const tenant = tenantForTests({
  seed: [
    {
      ...(acme as (typeof companies)[0]),
      recordings: [
        {
          title: 'A walk',
          from: 'noah',
          ago: '1d',
          seconds: 2,
          screens: [
            ['table', '#2d6cdf'],
            ['chart', '#2d6cdf'],
          ],
          comments: [{ from: 'lena', ago: '2h', at: 1, text: 'Yes', replies: [['noah', 'No']] }],
        },
        { title: 'Only mine', from: 'noah', ago: '2d', screens: [['letter', '#2d6cdf']], visibility: 'private' },
      ],
    },
  ],
});
const recorder = '/api/v1/recorder';
const of = (id: number, path = '') => `${recorder}/recordings/${id}${path}`;

test('users can open the recordings in their list, but not the private recordings of colleagues', async () => {
  const send = await signInTo(tenant);
  const list = schemas.recordingListSchema.parse((await send(`GET ${recorder}/recordings?scope=all`)).body);
  expect(list.recordings.map(({ title }) => title)).toEqual(['A walk']);
  const { id, url, thumbnail_url: poster } = list.recordings[0] as schemas.RecordingPayload;
  // Counts on ids being given in seed order, which makes `id + 1` the private recording. It is
  // answered with 404, like a recording that doesn't exist.
  expect((await send(`GET ${of(id + 1)}`)).status).toBe(404);

  // Both ends of a byte range are inclusive, so 0-3 asks for four bytes, which print as eight hex
  // digits.
  const part = await fetch(url as string, { headers: { range: 'bytes=0-3' } });
  expect([part.status, Buffer.from(await part.arrayBuffer()).toString('hex')]).toEqual([206, '1a45dfa3']);
  expect(part.headers.get('content-range')).toMatch(/^bytes 0-3\/\d{4,}$/);
  expect((await fetch(poster as string)).headers.get('content-type')).toBe('image/png');
  // One extra character no longer matches the signed address, hence 403.
  expect((await fetch(`${url}x`)).status).toBe(403);

  const { comments } = schemas.recordingCommentsSchema.parse((await send(`GET ${of(id, '/comments')}`)).body);
  expect(comments[0]?.replies).toHaveLength(1);
  // The count covers top-level comments only: one comment with one reply counts as 1.
  expect(list.recordings[0]?.comments_count).toBe(comments.length);
});

test('an upload creates one recording, even if the client repeats a request or first sends a wrong file', async () => {
  const send = await signInTo(tenant);
  const bytes = randomBytes(300_000);
  const capture = { kind: 'video', client_capture_id: 'c1', source: 'desktop', title: 'Mine', duration_ms: 1500 };
  const created = (await send(`POST ${recorder}/recordings`, capture)).body;
  const { id } = created.recording;
  // The repeated `client_capture_id` identifies the request, so the same recording comes back,
  // marked as existing.
  expect((await send(`POST ${recorder}/recordings`, capture)).body).toMatchObject({
    existing: true,
    recording: { id },
  });

  const file = { filename: 'a.webm', content_type: 'video/webm', byte_size: bytes.length };
  const checksum = createHash('md5').update(bytes).digest('base64');
  const slot = (await send(`POST ${of(id, '/media/init')}`, { ...file, checksum })).body;
  const { url, headers, signed_blob_id } = schemas.recordingUploadInitSchema.parse(slot).upload;
  const put = (body: Uint8Array<ArrayBuffer>) => fetch(url, { method: 'PUT', headers, body });
  const complete = () => send(`POST ${of(id, '/media/complete')}`, { signed_blob_id });
  // These bytes have the announced size, so only the checksum can give them away.
  expect((await put(randomBytes(300_000))).status).toBe(400);
  // The rejected file doesn't count as arrived, so the upload can't be completed yet. The same
  // address then accepts the right file.
  expect((await complete()).status).toBe(422);
  expect((await put(bytes)).status).toBe(200);
  expect((await complete()).body.recording.status).toBe('processing');

  const read = async () => (await send(`GET ${of(id)}`)).body.recording;
  // Processing continues after `complete` has answered, so the status is polled.
  await vi.waitFor(async () => expect((await read()).status).toBe('ready'));
  const stored = Buffer.from(await (await fetch((await read()).url)).arrayBuffer());
  expect(stored.equals(bytes)).toBe(true);
});

/**
 * Each test passes its own capture id, because a repeated one would return the earlier recording.
 */
const newScreenshot = async (send: Send, client_capture_id: string): Promise<number> =>
  (await send(`POST ${recorder}/recordings`, { kind: 'screenshot', client_capture_id, source: 'desktop' })).body
    .recording.id;

async function upload(send: Send, id: number, content: string): Promise<void> {
  const checksum = createHash('md5').update(content).digest('base64');
  // `content.length` counts characters, which equals the byte size only for ASCII text like that
  // used here.
  const file = { filename: 'a.png', content_type: 'image/png', byte_size: content.length, checksum };
  const slot = (await send(`POST ${of(id, '/media/init')}`, file)).body.upload;
  await fetch(slot.url, { method: 'PUT', headers: slot.headers, body: content });
  await send(`POST ${of(id, '/media/complete')}`, { signed_blob_id: slot.signed_blob_id });
}

test('the thumbnail of a replaced screenshot shows the new image', async () => {
  const send = await signInTo(tenant);
  const id = await newScreenshot(send, 'c3');
  for (const content of ['old', 'new']) {
    await upload(send, id, content);
    // The address is read again in each round, because clients cache images by URL and a new image
    // needs a new one.
    const { thumbnail_url } = (await send(`GET ${of(id)}`)).body.recording;
    expect(await (await fetch(thumbnail_url)).text()).toBe(content);
  }
});

test('the next page of the library skips no recording after another one was deleted', async () => {
  const send = await signInTo(tenant);
  for (const name of ['p1', 'p2', 'p3']) await upload(send, await newScreenshot(send, name), name);
  const list = async (query: string) =>
    schemas.recordingListSchema.parse((await send(`GET ${recorder}/recordings?scope=mine${query}`)).body);
  const [first, second] = (await list('')).recordings;
  // The cursor is taken while `first` still exists. If paging merely skipped one entry, deleting
  // `first` would move `second` into the skipped place and the page would start with the third
  // recording.
  const { next_cursor: cursor } = await list('&limit=1');
  await send(`DELETE ${of(first?.id as number)}`);
  expect((await list(`&limit=1&cursor=${cursor}`)).recordings[0]?.id).toBe(second?.id);
});

test('when the processing of a recording fails, its status contains the error message', async () => {
  const send = await signInTo(tenant);
  // Has to be set before the upload is completed, as that is when processing begins.
  tenant.control.planProcessing({ delayMs: 0, failure: 'Broken' });
  const id = await newScreenshot(send, 'c2');
  await upload(send, id, 'x');
  const look = async () => {
    const status = (await send(`GET ${of(id, '/status')}`)).body;
    expect(status).toMatchObject({ status: 'failed', error_message: 'Broken' });
  };
  await vi.waitFor(look);
});
