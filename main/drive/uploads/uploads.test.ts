/*
 * Runs the upload queue against a test server that runs in the same process, with real files in a
 * temporary folder. Before each test, a new server, folder and queue replace the old ones. Tests
 * collect files, add them to the queue, and then poll its snapshot until a row has the expected
 * status. Faults and holds must be registered on the server before the request that they concern.
 * Waiting is simulated: the queue's pauses return at once, are recorded, and move a counter that
 * serves as the clock, so that retry delays can be compared exactly.
 */
import { createHash, randomBytes } from 'node:crypto';
import { mkdirSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { TransferRow } from '../../../common/driveHostRecords';
import german from '../../../lang/de.json';
import { hostTranslator } from '../../hostTranslator';
import { temporaryFolder } from '../../testing/temporaryFolder';
import { type Fault, TestDriveServer } from '../testDriveServer';
import { collectUploadFiles } from './collectUploadFiles';
import { UploadQueue } from './UploadQueue';

// Vitest moves this call above the imports, so the modules under test already get the fake when
// they load `electron`.
vi.mock('electron', () => import('../../testing/fakeElectron'));

let server: TestDriveServer;
let folder: string;
let waits: number[];
/**
 * Milliseconds. By default only the simulated `wait` moves this clock, so the time that a real
 * request takes doesn't count.
 */
let clock: number;
let queue: UploadQueue;
const authNeeded = vi.fn();
const target = { driveId: 'd1', parentId: 'p1' };
/**
 * The test server cuts these 3500 bytes into four parts, so `parts/4` is the last one in the tests
 * below. The bytes are random, so parts in the wrong order would change the digest.
 */
const content = randomBytes(3500);
const sha256 = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

/**
 * `more` is spread last, so a test can replace single services, such as `wait` or `changed`.
 */
function newQueue(more: object = {}): UploadQueue {
  return new UploadQueue({
    session: () => server.session(),
    changed: () => {},
    authNeeded,
    completed: async () => {},
    failed: async () => {},
    now: () => clock,
    wait: async (ms) => {
      waits.push(ms);
      clock += ms;
    },
    ...more,
  });
}

const write = (name: string, bytes: Buffer | string = content) => {
  const path = join(folder, name);
  writeFileSync(path, bytes);
  return path;
};
const add = async (...paths: string[]) => queue.add(await collectUploadFiles(paths), target);
/**
 * Rows are in the order in which the files were added. The cast hides that a row may not exist.
 */
const row = (at = 0) => queue.snapshot()[at] as TransferRow;
const until = (status: string, at = 0) => vi.waitFor(() => expect(row(at)).toMatchObject({ status }));

beforeEach(async () => {
  server = new TestDriveServer();
  await server.start();
  folder = temporaryFolder();
  waits = [];
  clock = 0;
  // The mock is shared by all tests, so its calls must be cleared for `toHaveBeenCalledTimes` to
  // count those of one test.
  authNeeded.mockClear();
  queue = newQueue();
});
afterEach(() => {
  // The queue ends first. An unreachable server is retried without a limit, and the simulated wait
  // returns at once, so a queue that went on after its server could retry in a tight loop.
  queue.dispose();
  server.stop();
});

it('a folder is uploaded with its subfolders, and each file is sent in parts', async () => {
  mkdirSync(join(folder, 'plans', 'deep'), { recursive: true });
  write('plans/deep/a.bin');
  write('plans/Thumbs.DB');
  write('plans/~$open.docx');
  write('plans/b.txt', 'b');
  // `lstat` describes the link itself, which is neither a folder nor a regular file, so the
  // collector passes over it without looking at the target.
  symlinkSync('/etc/passwd', join(folder, 'plans', 'link'));
  // `b.txt` is chosen twice, through its folder and directly. The folder comes first, so the file
  // keeps the path `plans/b.txt`, and the second entry is dropped because its resolved path was
  // already seen.
  await add(join(folder, 'plans'), join(folder, 'plans', 'b.txt'));
  await until('complete', 1);
  await until('complete');
  const sent = queue.snapshot().map(({ relativePath }) => relativePath);
  expect(sent.toSorted()).toEqual(['plans/b.txt', 'plans/deep/a.bin']);
  const file = server.files.find(({ name }) => name === 'a.bin');
  const context = { drive_id: 'd1', parent_id: 'p1', via: 'desktop', rel_path: 'plans/deep/a.bin' };
  expect(file).toEqual({ name: 'a.bin', sha256: sha256(content), context, purpose: 'drive' });
  expect(server.headers[0]).toMatchObject({ authorization: 'Bearer token-1', 'x-client-platform': 'desktop' });
  expect(row(sent.indexOf('plans/deep/a.bin'))).toMatchObject({ loaded: 3500, newFile: true, error: null });
});

it('sends names with accents from a Mac like all other systems, so that a search finds them', async () => {
  // NFD stores "ü" as "u" plus a combining mark. Only the names that are sent are normalized. The
  // local `path` keeps the spelling on the disk, so that the file can still be opened.
  const onMac = 'Büro'.normalize('NFD');
  mkdirSync(join(folder, onMac));
  write(`${onMac}/${onMac}.txt`);
  expect(await collectUploadFiles([join(folder, onMac)])).toMatchObject([
    { name: 'Büro.txt', relativePath: 'Büro/Büro.txt' },
  ]);
});

// The last column lists the expected pauses. The count goes up before the delay is computed, so
// the first pause is 1000 * 2 ** 1 = 2000 ms. A longer `retry-after` wins: 60 s beats 2 s. After
// `cut after`, the server has already handled the request, so the next attempt reads the session
// and finds nothing left to send. A 410 opens a new session and sends all parts again.
it.each([
  ['a lost connection', /parts\/2/, ['cut', 'cut', 'cut'], [2000, 4000, 8000]],
  ['an outage at the start of the upload', /^POST uploads\/sessions$/, ['cut', 'cut'], [2000, 4000]],
  ['a response that the server is busy', /parts\/2/, [{ status: 429, headers: { 'retry-after': '60' } }], [60_000]],
  ['server errors', /parts\/[23]/, [{ status: 503, body: '<html>' }, { status: 500 }], [2000, 4000]],
  ['a lost response to the last part', /parts\/4/, ['cut after'], [2000]],
  ['a lost response to the request that completes the upload', /complete$/, ['cut after'], [2000]],
  ['the end of the session', /parts\/3/, [{ status: 401 }], [2000]],
  ['a response that the server has forgotten the upload', /parts\/3/, [{ status: 410 }], [2000]],
] as const)('an upload continues after %s, and creates only one file', async (_what, request, faults, expected) => {
  server.fail(request, ...(faults as unknown as Fault[]));
  await add(write('a.bin'));
  await until('complete');
  expect(waits).toEqual(expected);
  expect(server.files).toHaveLength(1);
  expect(server.files[0]?.sha256).toBe(sha256(content));
  expect(authNeeded).toHaveBeenCalledTimes(_what === 'the end of the session' ? 1 : 0);
});

it('if the server forgets an upload after receiving all data, the file may already be on the drive, so it is sent again only when the user retries it', async () => {
  server.composing = 3;
  // Forgets the session as soon as the server has the file, while the upload is still polling.
  // `isCompleting` is true by then, so the upload stops instead of opening a new session. During
  // the second upload there are two files, so nothing is cleared.
  queue = newQueue({ wait: async () => server.files.length === 1 && server.sessions.clear() });
  await add(write('a.bin'));
  await until('failed');
  expect(row().error).toContain('Check whether the file is already in Drive before you retry.');
  expect(server.files).toHaveLength(1);
  queue.retry(row().id);
  await until('complete');
  expect(server.files).toHaveLength(2);
});

it('an upload fails after six retries, and sends only the missing parts when the user tries again', async () => {
  // Seven faults are the first attempt plus six retries. Reading the session succeeds in between
  // but doesn't reset `attempts`; only a sent part or a successful poll does. The fifth delay
  // would be 32 s and is capped at 30 s.
  server.fail(/parts\/3/, ...Array<'cut'>(7).fill('cut'));
  await add(write('a.bin'));
  await until('failed');
  expect(waits).toEqual([2000, 4000, 8000, 16_000, 30_000, 30_000]);
  expect(row()).toMatchObject({ error: 'The connection was interrupted.', loaded: expect.any(Number) });
  server.asked.length = 0;
  queue.retry(row().id);
  await until('complete');
  expect(server.asked.filter((name) => name.startsWith('PUT'))).toEqual(
    [3, 4].map((n) => `PUT uploads/sessions/*/parts/${n}`),
  );
  expect(server.files[0]?.sha256).toBe(sha256(content));
});

it('an upload is retried without a limit while the server can’t be reached', async () => {
  server.fail(/parts\/2/, 'cut');
  // The first failed read follows a successful POST, so it counts as an ordinary attempt. The
  // other 19 reach nothing and count as an outage. That makes 20 pauses, and the cut of part 2
  // adds the 21st.
  server.fail(/^GET uploads\/sessions/, ...Array<'cut'>(20).fill('cut'));
  await add(write('a.bin'));
  await until('complete');
  expect(waits.slice(0, 6)).toEqual([2000, 4000, 8000, 16_000, 30_000, 30_000]);
  expect(waits.length).toBeGreaterThan(20);
  expect(server.files).toHaveLength(1);
});

it('a corrected file is uploaded after its first version, so that it becomes the latest one', async () => {
  mkdirSync(join(folder, 'new'));
  const release = server.hold('PUT uploads/sessions/*/parts/2');
  await add(write('a.bin'));
  await until('uploading');
  // Both files called `a.bin` were chosen directly, so they have the same relative path although
  // their folders differ. `b.bin` has another name and may overtake them.
  await add(write('new/a.bin', 'corrected'), write('b.bin', 'other'));
  await until('complete', 2);
  release();
  await until('complete', 1);
  expect(server.files.map(({ sha256: digest }) => digest)).toEqual(
    [Buffer.from('other'), content, Buffer.from('corrected')].map(sha256),
  );
});

it('an upload fails when the file changes before everything is sent, and a retry sends the new content', async () => {
  const path = write('a.bin');
  const release = server.hold('PUT uploads/sessions/*/parts/2');
  await add(path);
  await vi.waitFor(() => expect(server.asked.at(-1)).toContain('parts/2'));
  // The new content also has a different size, so the change is noticed even if the modification
  // time were the same.
  const changed = randomBytes(2500);
  writeFileSync(path, changed);
  release();
  await until('failed');
  expect(row().error).toBe('This file changed during upload. Cancel and upload the saved file again.');
  // The retry must start after the old session is gone, because that session was opened for 3500
  // bytes and the file now has 2500.
  await vi.waitFor(() => expect(server.sessions.size).toBe(0));
  queue.retry(row().id);
  await until('complete');
  expect(server.files.map((file) => file.sha256)).toEqual([sha256(changed)]);
});

it.each([
  ['the server rejects', 3, 403],
  ['fails again and again because of server errors', 21, 500],
])('a file that %s does not stop the upload of other files', async (_, times, status) => {
  // The faults are used up by the first three files. A 403 is final, so three are enough. A 500 is
  // retried, so each file needs seven: 3 * 7 = 21.
  server.fail(/parts\/1$/, ...Array<Fault>(times).fill({ status }));
  await add(...['a', 'b', 'c', 'd'].map((name) => write(name, name)));
  await until('complete', 3);
  expect(queue.snapshot().map(({ status }) => status)).toEqual(['failed', 'failed', 'failed', 'complete']);
  queue.retry(row().id);
  await until('complete');
});

it('a file is not uploaded if the server asks for too many parts', async () => {
  server.partSize = 1;
  const large = write('large');
  // One million parts of one byte exceed the limit of 100,000. The check comes after the session
  // is read and before the first part is sent.
  truncateSync(large, 1_000_000);
  await add(large);
  await until('failed');
  expect(row().error).toBe('Invalid upload session.');
  expect(server.asked.filter((name) => name.startsWith('PUT'))).toEqual([]);
});

it('a file that is empty or too large is not uploaded, but the user can retry it after its size has changed', async () => {
  const [empty, large] = [write('empty', ''), write('large')];
  truncateSync(large, 1_000_001);
  await add(empty, large);
  expect(queue.snapshot().map(({ status, error }) => [status, error])).toEqual([
    ['failed', 'Empty files cannot be uploaded.'],
    ['failed', 'This file exceeds your organization’s upload limit.'],
  ]);
  queue.retry(row(1).id);
  await vi.waitFor(() => expect(row(1)).toMatchObject({ status: 'failed', error: expect.stringContaining('limit') }));
  // The retry reads the size from the disk again and compares it with the limit before it opens a
  // session, so the server isn't asked at all.
  expect(server.asked).toEqual([]);
  writeFileSync(empty, 'now');
  queue.retry(row().id);
  await until('complete');
  expect(row().size).toBe(3);
});

it('upload errors are shown in the language of the app', async () => {
  hostTranslator.addLanguage('de', german);
  hostTranslator.changeLanguage('de');
  // The translator is shared by all tests. This resets it even if an expectation fails, since
  // other tests compare English messages.
  onTestFinished(() => hostTranslator.changeLanguage());
  await add(write('empty.txt', ''));
  expect(row().error).toBe('Leere Dateien können nicht hochgeladen werden.');
});

it('three files are sent at a time, and the next file does not wait until the server has assembled the earlier ones', async () => {
  const release = server.hold('PUT');
  await add(...['a', 'b', 'c', 'd', 'e'].map((name) => write(name, name)));
  const count = (status: string) => queue.snapshot().filter((each) => each.status === status).length;
  await vi.waitFor(() => expect(count('uploading')).toBe(3));
  expect(count('queued')).toBe(2);
  // Must be in place before the parts are released. Otherwise, the first files could already be
  // complete when the statuses are counted.
  const releaseLast = server.hold('POST uploads/sessions/*/complete');
  release();
  // All five files have been sent, although the server has assembled none of them yet.
  await vi.waitFor(() => expect(count('finishing')).toBe(5));
  expect(await queue.cancel(row().id)).toBe(false);
  releaseLast();
  await vi.waitFor(() => expect(count('complete')).toBe(5));
});

it('if a cancelled upload can’t be deleted on the server, the user sees an error and can cancel it again', async () => {
  const release = server.hold('PUT');
  await add(write('a', 'a'), write('b', 'b'));
  await vi.waitFor(() => expect(server.asked.filter((name) => name.startsWith('PUT'))).toHaveLength(2));
  server.fail(/^DELETE/, 'cut');
  // Both calls start before either is awaited. Only one DELETE is set to fail, yet neither call
  // may report success.
  const [first, second] = [queue.cancel(row().id), queue.cancel(row().id)];
  expect([await first, await second]).toEqual([false, false]);
  expect(row()).toMatchObject({ status: 'failed', error: expect.stringContaining('Could not cancel on the server') });
  // Cancelling also succeeds if the server has forgotten the upload.
  server.sessions.clear();
  expect(await queue.cancel(row().id)).toBe(true);
  expect(await queue.cancel(row(1).id)).toBe(true);
  release();
  expect(queue.snapshot().map(({ status }) => status)).toEqual(['cancelled', 'cancelled']);
  expect(server.files).toEqual([]);
});

it('unfinished uploads are deleted on the server when the account changes', async () => {
  const release = server.hold('PUT');
  await add(write('a', 'a'));
  await vi.waitFor(() => expect(server.sessions.size).toBe(1));
  // `afterEach` disposes the same queue again, so `dispose` must tolerate a second call.
  queue.dispose();
  await vi.waitFor(() => expect(server.sessions.size).toBe(0));
  release();
  expect(server.files).toEqual([]);
});

it('the page is told when the server takes long to assemble a file', async () => {
  server.composing = 14;
  const slow: unknown[] = [];
  queue = newQueue({ changed: () => slow.push(queue.snapshot()[0]?.slowFinish) });
  await add(write('a', 'a'));
  await until('complete');
  // The pause doubles up to 2000 ms. After 13 pauses, 250 + 500 + 1000 + 10 * 2000 = 21,750 ms
  // have passed, which is over the 20,000 ms for `slowFinish`, so the next pause is 5000 ms. One
  // pause earlier it was 19,750 ms. The flag is removed when polling ends.
  expect(waits).toEqual([250, 500, 1000, ...Array(10).fill(2000), 5000]);
  expect([slow.includes(true), row().slowFinish]).toEqual([true, undefined]);
});

it('choosing too many files, too many nested folders or a missing file causes an error', async () => {
  for (const name of ['a', 'b', 'c']) write(name, name);
  expect(await collectUploadFiles([folder], 3)).toHaveLength(3);
  await expect(collectUploadFiles([folder], 2)).rejects.toThrow('Choose no more than 10,000 files at once.');
  // The chosen folder has depth 0, so the innermost `x` has depth 64, the first depth that is
  // refused.
  mkdirSync(join(folder, ...Array<string>(64).fill('x')), { recursive: true });
  await expect(collectUploadFiles([folder])).rejects.toThrow('Folder nesting is too deep.');
  const gone = collectUploadFiles([join(folder, 'gone.txt')]);
  await expect(gone).rejects.toThrow('gone.txt: Could not read this file. Choose it again.');
});
