import { existsSync, mkdirSync, readdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { hostOnlyFolder } from '../hostOnlyFolder';
import { app } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { eraseDeleted, eraseDeletedLater } from './eraseDeleted';
import { readDatabase } from './readDatabase';
import { rewriteDatabase, writeDatabase } from './rewriteDatabase';

vi.mock('electron', () => import('../testing/fakeElectron'));

/** What a scanner has open: Windows neither moves nor removes it. */
const scanner = vi.hoisted(() => ({ holds: (_path: string): boolean => false }));
/** How many changes the disk still sees before the application is killed. */
const life = vi.hoisted(() => ({ changes: Number.POSITIVE_INFINITY }));
vi.mock('node:fs', async (load) => {
  const real = await load<typeof import('node:fs')>();
  const refuseHeld = (path: unknown) => {
    if (life.changes-- <= 0) throw new Error('killed');
    if (scanner.holds(String(path))) throw Object.assign(new Error(`EBUSY: ${path}`), { code: 'EBUSY' });
  };
  const writeFileSync = (path: string, content: string | Buffer, options: object) => {
    const isLast = life.changes-- <= 1;
    if (life.changes >= 0) real.writeFileSync(path, isLast ? content.slice(0, content.length / 2) : content, options);
    if (isLast) throw new Error('killed');
  };
  const renameSync: typeof real.renameSync = (from, to) => {
    refuseHeld(from);
    real.renameSync(from, to);
  };
  const rmSync: typeof real.rmSync = (path, options) => {
    refuseHeld(path);
    real.rmSync(path, options);
  };
  return { ...real, renameSync, rmSync, writeFileSync };
});

afterEach(() => {
  life.changes = Number.POSITIVE_INFINITY;
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const order = Buffer.from('order');
const kept = { order, records: [{ key: Buffer.from('a'), value: Buffer.from('everything') }] };

it.each([
  ['new files for a moment', /dbtmp$/, 300, 'rewritten'],
  ['new files for long', /dbtmp$/, 60_000, 'as before'],
  ['old files for long', /000001.ldb$/, 60_000, 'as before'],
])('nothing stored is lost where a scanner holds %s', (_case, held, longestMs, outcome) => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.spyOn(Atomics, 'wait').mockImplementation((_array, _index, _value, ms = 0) => {
    vi.setSystemTime(Date.now() + ms);
    return 'timed-out';
  });
  app.userData = temporaryFolder();
  const folders = ['Local Storage/leveldb', 'IndexedDB/a.leveldb'].map((name) => join(app.userData, name));
  const [values = ''] = folders;
  for (const folder of folders) {
    mkdirSync(folder, { recursive: true });
    writeDatabase(folder, { ...kept, lastChange: 0n });
    writeFileSync(join(folder, '000001.ldb'), 'what was deleted');
  }
  const stateOf = (folder: string) => (existsSync(join(folder, '000001.ldb')) ? 'as before' : 'rewritten');
  eraseDeletedLater();

  const freeMs = Date.now() + longestMs;
  scanner.holds = (path) => path.startsWith(values) && held.test(path) && Date.now() < freeMs;
  eraseDeleted();
  expect(folders.map(stateOf)).toEqual([outcome, 'rewritten']);
  for (const folder of folders) expect(readDatabase(folder)).toMatchObject(kept);

  scanner.holds = () => false;
  eraseDeleted();
  for (const folder of folders) expect([readDatabase(folder), stateOf(folder)]).toMatchObject([kept, 'rewritten']);
  expect(readdirSync(hostOnlyFolder())).toEqual([]);
});

it('nothing stored is lost wherever a kill cuts it short', () => {
  for (let changes = 0, isDone = false; !isDone; changes += 1) {
    const folder = temporaryFolder();
    writeDatabase(folder, { ...kept, lastChange: 0n });
    life.changes = changes;
    try {
      rewriteDatabase(folder);
      isDone = true;
    } catch {}
    life.changes = Number.POSITIVE_INFINITY;
    expect([changes, readDatabase(folder)]).toMatchObject([changes, kept]);
  }
});

it.each([
  ['between its two moves', ['earlier', 'fresh'], 'earlier'],
  ['before the browser began an empty one', ['earlier', 'fresh', ''], 'earlier'],
  ['before it had moved anything', ['fresh', ''], ''],
  ['before it had tidied up', ['earlier', ''], ''],
])('finds the database of a former version that was ended %s', (_when, left, whole) => {
  app.userData = temporaryFolder();
  mkdirSync(join(app.userData, 'Local Storage'));
  const records = join(app.userData, 'IndexedDB');
  const database = join(records, 'a.leveldb');
  for (const suffix of left) {
    const folder = [database, suffix].filter(Boolean).join('.');
    mkdirSync(folder, { recursive: true });
    writeDatabase(folder, { order, records: suffix === whole ? kept.records : [], lastChange: 0n });
  }
  eraseDeletedLater();
  eraseDeleted();
  expect([readdirSync(records), readDatabase(database)]).toMatchObject([['a.leveldb'], kept]);
});

it('leaves nothing in the cache that came after the sign-out had it cleared', () => {
  app.userData = temporaryFolder();
  const [cache, shown] = [join(temporaryFolder(), 'Cache'), join(app.userData, 'Cache')];
  mkdirSync(cache);
  writeFileSync(join(cache, 'late'), 'an answer');
  symlinkSync(cache, shown);
  eraseDeleted();
  expect(existsSync(cache)).toBe(true);
  eraseDeletedLater();
  eraseDeleted();
  expect(existsSync(cache)).toBe(false);
});
