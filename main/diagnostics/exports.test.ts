/*
 * Tests the exports of crash dumps and logs against real files, with Electron and the logger
 * replaced by small mocks. Before each test, `paths` is pointed at a new temporary folder, which
 * serves as the dump folder, the log folder and the system's temporary folder. The tests then
 * write files with chosen ages or contents and unzip or read what the exports return.
 */
import { mkdirSync, mkdtempSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { HOUR_MS } from '../../common/durations';

/**
 * Vitest moves the mocks above the imports, so the object they use must be hoisted as well. They
 * read it when called, so each test sees its own folder.
 */
const paths = vi.hoisted(() => ({ crashDumps: '', log: '' }));
vi.mock('electron', () => ({
  app: { getPath: () => paths.crashDumps },
  crashReporter: { getUploadedReports: () => ['report'], addExtraParameter: () => 'changed' },
}));
vi.mock('../hostLog', () => ({ hostLog: { warn() {}, error() {}, info() {}, filePath: () => paths.log } }));

import { crashDumpArchive, crashQuery, recentCrashDumpCount } from './crashDumps';
import { logBundle } from './logBundle';
import { logTail } from './logTail';

function writeDump(name: string, ageMs: number) {
  const file = join(paths.crashDumps, name);
  writeFileSync(file, name);
  utimesSync(file, new Date(Date.now() - ageMs), new Date(Date.now() - ageMs));
}

beforeEach(() => {
  paths.crashDumps = mkdtempSync(join(tmpdir(), 'dumps-'));
  paths.log = join(paths.crashDumps, 'main.log');
});

describe('exporting crash dumps', () => {
  it('the archive contains the 200 newest crash dumps, newest first', async () => {
    mkdirSync(join(paths.crashDumps, 'in'));
    mkdirSync(join(paths.crashDumps, 'folder.dmp'));
    // Dump 0 is the newest and dump 204 the oldest. The limit of 200 leaves out 200 to 204, while
    // `count` still reports all 205. The upper-case extension must match too.
    for (let number = 0; number < 205; number++) writeDump(`in/${number}.DMP`, number * HOUR_MS);
    for (const name of ['.hidden.dmp', 'note.txt']) writeDump(name, 0);
    const archive = await crashDumpArchive(1_000_000);
    const names = Object.keys(unzipSync(archive.data as Uint8Array));
    expect([archive.count, names.length, names[0], names.includes('in/204.DMP')]).toEqual([
      205,
      200,
      'in/0.DMP',
      false,
    ]);
    // The dumps aged 0, 1 and 2 hours fall within 2.5 hours.
    expect(await recentCrashDumpCount(2.5 * HOUR_MS)).toBe(3);
  });

  it('when the crash dumps are too large, no archive is returned and the temporary file is deleted', async () => {
    writeDump('a.dmp', 0);
    // Even an empty zip file takes 22 bytes, so a cap of 10 is exceeded whatever the compression
    // achieves.
    expect(await crashDumpArchive(10)).toEqual({ count: 1, tooLarge: true });
    expect(readdirSync(tmpdir()).filter((name) => name.includes('zedav-crash-dumps'))).toEqual([]);
  });

  it('a page can read the values of the crash reporter, but not change them', () => {
    expect(crashQuery('getUploadedReports')).toEqual(['report']);
    // `constructor` is inherited by every plain object, so a lookup without the own-property check
    // would find it.
    for (const word of ['addExtraParameter', 'constructor', 'start']) expect(() => crashQuery(word)).toThrow();
  });
});

describe('exporting the log', () => {
  it('the exported end of the log begins with a whole line, and includes lines of the previous log file if the size limit allows it', async () => {
    writeFileSync(paths.log, 'new 1\nnew 2\n');
    writeFileSync(paths.log.replace('.log', '.old.log'), 'old 1\nold 2\nold 3\n');
    const separator = '\n===== end of previous log (main.old.log) =====\n';
    // The new log takes 12 bytes. The 9 bytes left for the old log hold ` 2`, a line break and the
    // line `old 3`, so the cut line is dropped.
    const cap = 12 + separator.length + 9;
    expect(await logTail(cap)).toEqual({ filename: 'main.log', text: `old 3\n${separator}new 1\nnew 2\n` });
    expect((await logTail(8)).text).toBe('new 2\n');
  });

  it('the archive of all log files contains no secrets, and is not sent if it is too large', async () => {
    const companionLogs = join(paths.crashDumps, 'MESSENGERLOGS');
    mkdirSync(companionLogs);
    // 30,000 lines of 20 bytes make 600,000 bytes, more than two pieces of 262,144. The second
    // piece ends 8 characters into a line, inside the word `token`, so redaction works only if the
    // partial line is carried over.
    const lines = 'GET /a?token=abcdef\n'.repeat(30_000);
    writeFileSync(paths.log, `${lines}last`);
    writeFileSync(join(companionLogs, 'toast.txt'), 'shown');
    writeDump('a.dmp', 0);
    // The platform is passed in, so the companion's folder is included on whichever system runs
    // the test.
    const { data } = await logBundle(100_000, 'win32');
    const files = Object.entries(unzipSync(data as Uint8Array)).map(([name, bytes]) => [name, strFromU8(bytes)]);
    expect(files).toEqual([
      ['main.log', `${lines.replaceAll('abcdef', '[REDACTED]')}last`],
      ['windows_custom_notif_logs/toast.txt', 'shown'],
    ]);
    expect(await logBundle(100, 'linux')).toEqual({});
  });
});
