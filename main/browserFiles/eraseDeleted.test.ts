import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { hostOnlyFolder } from '../hostOnlyFolder';
import { app } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { eraseDeleted, eraseDeletedLater } from './eraseDeleted';
import { readDatabase } from './readDatabase';
import { writeDatabase } from './rewriteDatabase';

vi.mock('electron', () => import('../testing/fakeElectron'));

/** What a scanner has open: Windows neither moves nor removes it. */
const scanner = vi.hoisted(() => ({ holds: (_path: string): boolean => false }));
vi.mock('node:fs', async (load) => {
  const real = await load<typeof import('node:fs')>();
  const refuseHeld = (path: unknown) => {
    if (scanner.holds(String(path))) throw Object.assign(new Error(`EBUSY: ${path}`), { code: 'EBUSY' });
  };
  const renameSync: typeof real.renameSync = (from, to) => {
    refuseHeld(from);
    real.renameSync(from, to);
  };
  const rmSync: typeof real.rmSync = (path, options) => {
    if (real.existsSync(path)) refuseHeld(path);
    real.rmSync(path, options);
  };
  return { ...real, renameSync, rmSync };
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const order = Buffer.from('order');
const kept = { order, records: [{ key: Buffer.from('a'), value: Buffer.from('everything') }] };

it.each([
  ['for a moment', /\.fresh$/, 300, 'rewritten'],
  ['for long', /\.fresh$/, 60_000, 'as before'],
  ['for long, as the old ones', /\.(fresh|earlier)$/, 60_000, 'away'],
])('nothing stored is lost where a scanner holds new files %s', (_case, held, longestMs, outcome) => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.spyOn(Atomics, 'wait').mockImplementation((_array, _index, _value, ms = 0) => {
    vi.setSystemTime(Date.now() + ms);
    return 'timed-out';
  });
  app.userData = temporaryFolder();
  const folders = ['Local Storage/leveldb', 'IndexedDB/a.leveldb'].map((name) => join(app.userData, name));
  const [values = '', records = ''] = folders;
  for (const folder of folders) {
    mkdirSync(join(folder, '..'));
    writeDatabase(folder, kept);
    writeFileSync(join(folder, '000001.ldb'), 'what was deleted');
  }
  const stateOf = (folder: string) =>
    existsSync(join(folder, '000001.ldb')) ? 'as before' : existsSync(folder) ? 'rewritten' : 'away';
  eraseDeletedLater();

  const freeMs = Date.now() + longestMs;
  scanner.holds = (path) => path.startsWith(values) && held.test(path) && Date.now() < freeMs;
  eraseDeleted();
  expect([stateOf(values), stateOf(records)]).toEqual([outcome, 'rewritten']);

  // The browser begins an empty database where it finds none.
  if (!existsSync(values)) writeDatabase(values, { order, records: [] });
  scanner.holds = () => false;
  eraseDeleted();
  for (const folder of folders) expect([readDatabase(folder), stateOf(folder)]).toEqual([kept, 'rewritten']);
  expect(readdirSync(join(values, '..'))).toEqual(['leveldb']);
  expect(readdirSync(hostOnlyFolder())).toEqual([]);
});
