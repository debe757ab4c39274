import { randomUUID } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { readdir, readFile, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join, relative, sep } from 'node:path';
import { app, crashReporter } from 'electron';
import { Zip, ZipDeflate } from 'fflate';
import { hostLog } from '../hostLog';

export const SIZE_CAP = 8_388_608;
/**
 * Bytes of a file that are compressed at once. A larger piece could freeze the app, because the host can't respond to
 * its windows meanwhile.
 */
export const PIECE = 262_144;
const ARCHIVED_DUMPS = 200;

interface CrashDump {
  /** Relative to the folder in which `listCrashDumps` has searched. */
  path: string;
  modified: number;
}

/** Returns the crash dumps in a folder and its subfolders, newest first. Empty when the folder doesn't exist. */
async function listCrashDumps(folder: string): Promise<CrashDump[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true }).catch((error) => {
    if (error.code === 'ENOENT') return [];
    throw error;
  });
  const files = entries.filter((entry) => entry.isFile() && /^[^.].*\.dmp$/i.test(entry.name));
  const dumps = await Promise.all(
    files.map(async (entry) => {
      const file = join(entry.parentPath, entry.name);
      return { path: relative(folder, file), modified: (await stat(file)).mtimeMs };
    }),
  );
  return dumps.sort((a, b) => b.modified - a.modified);
}

function finishedDumpsFolder(): string {
  const subfolder = { win32: 'reports', darwin: 'completed' }[process.platform as string] ?? '';
  return join(app.getPath('crashDumps'), subfolder);
}

async function writeArchive(archive: string, folder: string, dumps: CrashDump[]): Promise<void> {
  // Only this user may read the file, because crash dumps contain the app's memory and the temporary folder may be
  // shared.
  const file = createWriteStream(archive, { mode: 0o600 });
  const closed = new Promise<void>((resolve, reject) => {
    file.once('close', resolve);
    file.once('error', reject);
  });
  const zip = new Zip((error, chunk, isLast) => {
    if (error) return file.destroy(error);
    file.write(chunk);
    if (isLast) file.end();
  });
  try {
    for (const dump of dumps) {
      const entry = new ZipDeflate(dump.path.split(sep).join('/'), { level: 9 });
      zip.add(entry);
      const pieces = createReadStream(join(folder, dump.path), { highWaterMark: PIECE });
      for await (const piece of pieces) entry.push(piece);
      entry.push(new Uint8Array(), true);
    }
    zip.end();
  } catch (error) {
    file.destroy(error as Error);
  }
  await closed;
}

interface CrashDumpArchive {
  count: number;
  filename?: string;
  data?: Uint8Array;
  tooLarge?: true;
}

/**
 * Returns a zip file of the newest dumps after the time `since`. Earlier ones were already sent. If the file is larger
 * than `cap` bytes, returns only the number of dumps.
 */
export async function crashDumpArchive(cap: number, since = 0): Promise<CrashDumpArchive> {
  const folder = finishedDumpsFolder();
  const dumps = (await listCrashDumps(folder)).filter(({ modified }) => modified > since);
  if (dumps.length === 0) return { count: 0 };
  const filename = `zedav-crash-dumps-${Date.now()}.zip`;
  // Two requests in the same millisecond need different files, so the name contains a random ID.
  const archive = join(tmpdir(), `${randomUUID()}-${filename}`);
  try {
    await writeArchive(archive, folder, dumps.slice(0, ARCHIVED_DUMPS));
    const { size } = await stat(archive);
    if (size > cap) {
      hostLog.warn(`[ipc] get-crash-dump-archive: ${size} bytes exceeds cap ${cap} — not sending`);
      return { count: dumps.length, tooLarge: true };
    }
    return { count: dumps.length, filename: basename(filename), data: await readFile(archive) };
  } finally {
    await rm(archive, { force: true }).catch(() => {});
  }
}

export async function recentCrashDumpCount(spanMs: number): Promise<number> {
  const since = Date.now() - spanMs;
  return (await listCrashDumps(app.getPath('crashDumps'))).filter(({ modified }) => modified >= since).length;
}

/** Pages may read these values from the crash reporter, but not change anything. */
const readingQueries: Record<string, () => unknown> = {
  path: () => app.getPath('crashDumps'),
  getLastCrashReport: () => crashReporter.getLastCrashReport(),
  getUploadedReports: () => crashReporter.getUploadedReports(),
  getUploadToServer: () => crashReporter.getUploadToServer(),
  getParameters: () => crashReporter.getParameters(),
};

export function crashQuery(word: string): unknown {
  const query = Object.hasOwn(readingQueries, word) ? readingQueries[word] : undefined;
  if (!query) throw new Error(`get-crash: no such query: ${word}`);
  return query();
}
