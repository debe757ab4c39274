import { createWriteStream } from 'node:fs';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { unescape as readEscaped } from 'node:querystring';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { app } from 'electron';
import { moveIntoPlace } from '../../common/host/moveIntoPlace';
import { isDiskFull } from '../../common/isDiskFull';
import { messageOf } from '../../common/messageOf';
import { hostLog } from '../hostLog';
import { hostNetwork } from '../network/hostNetwork';
import { INDETERMINATE_PROGRESS, NO_PROGRESS, showProgress } from './updaterHost';
import { failUpdate, getUpdateState, setUpdateState } from './updateState';

const STALL_MS = 120_000;
const RESUME_AFTER_MS = 5000;
const MOST_RESUMES = 3;

let installer: string | null = null;

/** Null until an installer has been downloaded. */
export const installerPath = (): string | null => installer;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
/** In bytes. `total` is 0 when the server doesn't report the size. */
interface Progress {
  received: number;
  total: number;
}

function report({ received, total }: Progress): void {
  if (!total) {
    showProgress(INDETERMINATE_PROGRESS);
    return;
  }
  showProgress(received / total);
  const progress = Math.floor((received / total) * 100);
  if (progress !== getUpdateState().progress) setUpdateState({ progress });
}

const sizeOf = (file: string) =>
  stat(file).then(
    ({ size }) => size,
    () => 0,
  );

/**
 * Downloads the rest of the file, after the part that already exists. If the server sends the whole file again, the
 * existing part is overwritten.
 */
async function receive(address: string, file: string): Promise<void> {
  const stalled = new AbortController();
  let timer: NodeJS.Timeout | undefined;
  const watch = () => {
    clearTimeout(timer);
    timer = setTimeout(() => stalled.abort(new Error('stalled')), STALL_MS);
  };
  watch();
  try {
    const kept = await sizeOf(file);
    const range = kept ? { headers: { range: `bytes=${kept}-` } } : {};
    const response = await hostNetwork.fetch(address, { ...range, signal: stalled.signal });
    if (!response.ok || !response.body) throw new Error(`HTTP ${response.status}`);
    const progress = { received: response.status === 206 ? kept : 0, total: 0 };
    const left = Number(response.headers.get('content-length')) || 0;
    progress.total = left && left + progress.received;
    async function* counted(pieces: AsyncIterable<Buffer>) {
      for await (const piece of pieces) {
        watch();
        yield piece;
        progress.received += piece.length;
        report(progress);
      }
    }
    const target = createWriteStream(file, { flags: progress.received ? 'a' : 'w' });
    await pipeline(Readable.fromWeb(response.body as never), counted, target);
    // Checks the size of the file on the disk. If the connection has ended early, the installer is incomplete and must
    // not run.
    if (progress.total && (await sizeOf(file)) !== progress.total) throw new Error('the connection ended early');
  } finally {
    clearTimeout(timer);
  }
}

async function receiveAll(address: string, file: string): Promise<void> {
  for (let resumes = 0; ; ) {
    try {
      await receive(address, file);
      return;
    } catch (error) {
      const isStalled = messageOf(error) === 'stalled';
      const isRefused = messageOf(error).startsWith('HTTP') && (await sizeOf(file)) === 0;
      if (isStalled || isRefused || isDiskFull(error) || resumes === MOST_RESUMES) {
        hostLog.warn(`[autoUpdater] installer download ${isStalled ? 'stalled' : 'was interrupted'} — cancelling`);
        throw error;
      }
      resumes += 1;
      hostLog.info(`[autoUpdater] installer download interrupted — resuming (${resumes})`);
      await pause(RESUME_AFTER_MS * resumes);
    }
  }
}

async function removeOld(path: string): Promise<void> {
  await rm(path, { force: true }).catch((error) =>
    hostLog.warn('[autoUpdater] could not remove the replaced installer', messageOf(error)),
  );
}

const installerFolder = () => join(app.getPath('userData'), 'updates');

/**
 * Deletes the installers of earlier runs, complete or not. An installer is only used by the run that has downloaded it.
 */
export async function removeEarlierInstallers(): Promise<void> {
  const folder = installerFolder();
  const names = await readdir(folder).catch(() => []);
  await Promise.all(names.map((name) => removeOld(join(folder, name))));
}

/** Downloads the installer on Windows. The file gets its final name only when it is complete. */
export async function downloadInstaller(address: string): Promise<void> {
  const folder = installerFolder();
  let partial: string | undefined;
  try {
    const path = join(folder, basename(readEscaped(new URL(address).pathname)) || 'installer.exe');
    partial = `${path}.part`;
    await mkdir(folder, { recursive: true });
    await rm(partial, { force: true });
    await receiveAll(address, partial);
    await moveIntoPlace(partial, path);
    const replaced = installer;
    installer = path;
    hostLog.info(`[autoUpdater] installer downloaded to ${path}`);
    if (replaced && replaced !== path) await removeOld(replaced);
    showProgress(NO_PROGRESS);
    setUpdateState({ phase: 'ready', progress: null, error: null });
  } catch (error) {
    hostLog.error('[autoUpdater] installer download failed', messageOf(error));
    if (partial) await removeOld(partial);
    failUpdate(isDiskFull(error) ? 'disk' : 'download');
  }
}
