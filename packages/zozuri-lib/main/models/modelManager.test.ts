/*
 * Runs the model manager against a real local HTTP server and a temporary folder, with a manifest
 * signed by a key pair made for this run. The server reads `models`, `changeManifest` and
 * `sendModel` at each request, so a test changes its behaviour by assigning them, even between two
 * calls of one manager. `ranges` and `statuses` record what the manager requested and reported.
 * The setup before each test resets all of these.
 */
import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ModelStatus } from '../../../../common/zozuri/zozuriRecords';
import { compareVersions } from './compareVersions';
import { createModelManager, type ModelManagerOptions } from './createModelManager';
import { canonicalJson } from './modelManifest';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');
const publicKeyPem = publicKey.export({ type: 'spki', format: 'pem' }) as string;
const content = Buffer.alloc(300_000, 'a model ');
const digestOf = (data: Buffer) => createHash('sha256').update(data).digest('hex');

let folder: string;
let origin: string;
let models: Record<string, unknown>;
let ranges: (string | undefined)[];
let statuses: ModelStatus[];
let sendModel: (response: ServerResponse, request: IncomingMessage) => void;
let changeManifest: (manifest: Record<string, unknown>) => unknown;

const server = createServer((request, response) => {
  if (request.url === '/manifest.json') {
    // Signs the current `models` before `changeManifest` runs. Changes to `models` therefore
    // arrive with a valid signature, while changes made by `changeManifest` don't update it.
    const signature = sign(null, Buffer.from(canonicalJson(models)), privateKey).toString('base64');
    response.end(JSON.stringify(changeManifest({ models, default: 'base.en', signature })));
    return;
  }
  // One item per request for the model, undefined when it asks for the whole file. Manifest
  // requests have returned above.
  ranges.push(request.headers.range);
  sendModel(response, request);
});

/** Sends the requested part of the speech model, like any file server. */
function sendRange(response: ServerResponse, request: IncomingMessage) {
  // For `bytes=100000-`, this sends status 206 and the remaining 200,000 bytes. Without the
  // header, it sends status 200 and all 300,000.
  const begin = Number(/bytes=(\d+)-/.exec(request.headers.range ?? '')?.[1] ?? 0);
  const rest = content.subarray(begin);
  response.writeHead(begin ? 206 : 200, { 'content-length': rest.length }).end(rest);
}

/**
 * Reads `origin` when called, so it works only after the server has started. A test can pass
 * another checksum to announce one that the served bytes don't match.
 */
const entry = (version: string, sha256 = digestOf(content)) => ({
  version,
  file: 'model.bin',
  url: `${origin}/model.bin`,
  sha256,
  sizeBytes: content.length,
});

beforeEach(async () => {
  // Port 0 lets the system pick a free port, which is known only once the server listens.
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  folder = mkdtempSync(join(tmpdir(), 'models-'));
  models = { 'base.en': entry('1.2.0') };
  ranges = [];
  statuses = [];
  sendModel = sendRange;
  changeManifest = (manifest) => manifest;
});
afterEach(() => {
  // Connections that `fetch` keeps open would otherwise delay the closing of the server.
  server.closeAllConnections();
  server.close();
});

const createManager = (options: Partial<ModelManagerOptions> = {}) =>
  createModelManager({
    modelsDir: folder,
    appVersion: '1.0.0',
    manifestUrl: `${origin}/manifest.json`,
    publicKeyPem,
    // The manager hands over a copy of each status, so collected items don't change later.
    onStatus: (status) => statuses.push(status),
    ...options,
  });

const states = () => statuses.map(({ state }) => state);

test('continues an interrupted download of a speech model, and shares one download between simultaneous calls', async () => {
  // Breaks off the first response after 100,000 of 300,000 bytes. The handler is swapped first, so
  // the retry, which follows a real pause of 2 seconds, gets a normal answer.
  sendModel = (response) => {
    sendModel = sendRange;
    response.writeHead(200, { 'content-length': content.length });
    response.write(content.subarray(0, 100_000));
    const part = join(folder, 'downloads', `${digestOf(content)}.part`);
    // Waits until the bytes are on disk before cutting the connection. Otherwise the offset of the
    // second request would depend on timing.
    void vi.waitFor(() => expect(statSync(part).size).toBe(100_000)).finally(() => response.destroy());
  };
  const onProgress = vi.fn();
  const manager = createManager({ onProgress });
  const [model, same] = await Promise.all([manager.ensureModel(), manager.ensureModel()]);
  expect(same).toBe(model);
  expect(ranges).toEqual([undefined, 'bytes=100000-']);
  expect(readFileSync(model.path).equals(content)).toBe(true);
  // The total of the resumed download is the 100,000 bytes kept plus a content length of 200,000.
  expect(onProgress).toHaveBeenLastCalledWith({ receivedBytes: 300_000, totalBytes: 300_000, percent: 100 });
  // The retry happens inside the downloading state, so it adds no status.
  expect(states()).toEqual(['downloading', 'verifying', 'ready']);

  // With the server gone, a new manager can succeed only from `installed.json`.
  server.closeAllConnections();
  server.close();
  await expect(createManager().ensureModel()).resolves.toMatchObject({ source: 'installed', path: model.path });
});

test('rejects a damaged speech model, and starts the next download from the beginning', async () => {
  // The length is right and only the bytes differ, so the checksum is what rejects the file.
  sendModel = (response) => void response.end(Buffer.alloc(content.length, 'damaged'));
  const manager = createManager();
  await expect(manager.ensureModel()).rejects.toThrow('model checksum mismatch');
  expect(statuses.at(-1)).toMatchObject({ state: 'error', retryable: true });
  expect(await manager.getActiveModelPath()).toBeNull();
  expect(readdirSync(join(folder, 'downloads'))).toEqual([]);
  sendModel = sendRange;
  await expect(manager.ensureModel()).resolves.toMatchObject({ source: 'downloaded', version: '1.2.0' });
  // The second request has no range because the damaged file was deleted.
  expect(ranges).toEqual([undefined, undefined]);
});

test.each([
  ['a wrong signature', (manifest: object) => ({ ...manifest, signature: 'AAAA' }), 'signature verification FAILED'],
  ['no signature', (manifest: object) => ({ ...manifest, signature: undefined }), 'signature verification FAILED'],
  [
    'models that were changed after signing',
    (manifest: object) => ({ ...manifest, models: {} }),
    'verification FAILED',
  ],
  ['no models', () => [], 'malformed model manifest'],
])('rejects a model manifest with %s', async (_, change, reason) => {
  changeManifest = change;
  await expect(createManager().ensureModel()).rejects.toThrow(reason);
  // The manifest is rejected before the model is requested, so no downloading status appears
  // either.
  expect(ranges).toEqual([]);
  expect(statuses).toMatchObject([{ state: 'error', retryable: true }]);
});

test('rejects a model manifest whose paths lead outside the models folder', async () => {
  for (const change of [{ version: '../..' }, { file: '../x' }, { url: 'file:///etc/passwd' }]) {
    // These entries are correctly signed, so the check of the entry itself must reject them.
    models = { 'base.en': { ...entry('1.2.0'), ...change } };
    await expect(createManager().ensureModel()).rejects.toThrow('model "base.en" missing or malformed in manifest');
  }
});

test('does not download a speech model when the disk has too little space', async () => {
  // The limit is the model plus the 500 MB that must stay free: 300,000 + 524,288,000 bytes.
  // Exactly that much is enough, and one byte less is not. The message counts only the model,
  // rounded up to 1 MB.
  const needed = content.length + 500 * 1024 * 1024;
  const full = createManager({ readFreeSpace: async () => needed - 1 });
  await expect(full.ensureModel()).rejects.toMatchObject({
    code: 'ENOSPACE',
    message: 'not enough disk space for the transcription model (1 MB needed)',
  });
  // Lack of space counts as a lasting failure, unlike the checksum and manifest errors above.
  expect(statuses).toMatchObject([{ state: 'error', retryable: false }]);
  await expect(createManager({ readFreeSpace: async () => needed }).ensureModel()).resolves.toBeTruthy();
});

test('a newer or a preferred speech model replaces the installed one only after a successful download', async () => {
  // Two older version folders are there before 1.2.0 is activated. Only the newest two remain, so
  // 0.9.0 goes and 1.1.0 stays.
  for (const version of ['0.9.0', '1.1.0']) mkdirSync(join(folder, version));
  const first = await createManager().ensureModel();
  expect(readdirSync(folder).toSorted()).toEqual(['1.1.0', '1.2.0', 'downloads', 'installed.json']);

  const log = vi.fn();
  const preferring = createManager({ model: 'small.en', log });
  // The manifest has no `small.en` yet. The choice falls back to `base.en`, which is already
  // installed, so nothing is downloaded.
  await expect(preferring.ensureModel()).resolves.toMatchObject({ model: 'base.en', source: 'installed' });
  // The announced checksum belongs to other bytes, so the download finishes but fails
  // verification, and the installed model is kept.
  models = { ...models, 'small.en': entry('1.10.0', digestOf(Buffer.from('other'))) };
  await expect(preferring.ensureModel()).resolves.toMatchObject({ model: 'base.en', path: first.path });
  changeManifest = () => [];
  await expect(preferring.ensureModel()).resolves.toMatchObject({ model: 'base.en', path: first.path });
  expect(log.mock.lastCall?.[0]).toMatch(
    /manifest unreachable — keeping installed base\.en \(malformed model manifest/,
  );
  changeManifest = (manifest) => manifest;
  // Now the checksum matches the served bytes, and the same manager can switch.
  models = { ...models, 'small.en': entry('1.10.0') };
  await expect(preferring.ensureModel()).resolves.toMatchObject({ model: 'small.en', source: 'downloaded' });

  // Same model and same version 1.10.0: nothing to update.
  await expect(preferring.checkForUpdate()).resolves.toEqual({ updated: false });
  models = { 'small.en': entry('1.11.0') };
  await expect(preferring.checkForUpdate()).resolves.toEqual({ updated: true, version: '1.11.0' });
  expect(existsSync((await preferring.getActiveModelPath()) ?? '')).toBe(true);
  // Activating 1.11.0 keeps 1.11.0 and 1.10.0. Sorted as text, 1.2.0 would come first and survive.
  expect(readdirSync(folder)).not.toContain('1.2.0');
});

test('does not download a speech model again if the file was already complete when the app was closed', async () => {
  mkdirSync(join(folder, 'downloads'), { recursive: true });
  // A file of the expected size skips the request but still goes through the checksum.
  writeFileSync(join(folder, 'downloads', `${digestOf(content)}.part`), content);
  await expect(createManager().ensureModel()).resolves.toMatchObject({ source: 'downloaded' });
  expect(ranges).toEqual([]);
});

// 10 is greater than 9 as a number though not as text, a missing third part equals 0, and `x`
// counts as 0, which is below 1.
test.each([
  ['1.10.0', '1.9.2', 1],
  ['1.2', '1.2.0', 0],
  ['1.x', '1.1', -1],
])('comparing version %s with %s returns %d', (a, b, order) => {
  expect(compareVersions(a, b)).toBe(order);
});
