import { lstat, mkdir, mkdtemp, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { shell } from 'electron';
import { z } from 'zod';
import { DAY_MS } from '../../common/durations';
import { hostLog } from '../hostLog';
import { fromMainPage, handlePageRequest } from '../ipc/pageMessages';
import { safeFileName } from '../safeFileName';

const LARGEST_DOCUMENT = 536_870_912;
const SIGNATURE = '%PDF-';
const SIGNATURE_WITHIN = 1024;
const KEPT_MS = DAY_MS;

interface Services {
  tempRoot: string;
  /** Returns an error message, which is empty when the file was opened. */
  openPath: (path: string) => Promise<string>;
}

/** On Linux, all users share the folder for temporary files, so each user needs a separate subfolder. */
const rootName = process.platform === 'linux' ? `Dadizi PDFs ${process.getuid?.()}` : 'Dadizi PDFs';

const systemServices = (): Services => ({ tempRoot: join(tmpdir(), rootName), openPath: shell.openPath });

async function openRoot(root: string): Promise<void> {
  await mkdir(root, { recursive: true, mode: 0o700 });
  const owner = process.getuid?.();
  if (owner !== undefined && (await lstat(root)).uid !== owner) {
    throw new Error(`pdf:openExternally: ${root} belongs to somebody else`);
  }
}

function checkedBytes(bytes: unknown): Uint8Array {
  if (!(bytes instanceof Uint8Array) || bytes.length === 0) throw new Error('pdf:openExternally: no file');
  if (bytes.length > LARGEST_DOCUMENT) throw new Error('pdf:openExternally: file too large');
  const start = Buffer.from(bytes.subarray(0, SIGNATURE_WITHIN)).toString('latin1');
  if (!start.includes(SIGNATURE)) throw new Error('pdf:openExternally: not a PDF');
  return bytes;
}

async function removeOldDocuments(root: string): Promise<void> {
  const entries = await readdir(root, { withFileTypes: true }).catch(() => []);
  const folders = entries.filter((entry) => entry.isDirectory()).map((entry) => join(root, entry.name));
  await Promise.all(
    folders.map(async (folder) => {
      const age = await stat(folder).then(
        ({ mtimeMs }) => Date.now() - mtimeMs,
        () => 0,
      );
      if (age > KEPT_MS) await rm(folder, { recursive: true, force: true }).catch(() => {});
    }),
  );
}

function documentName(name: unknown): string {
  const title = (typeof name === 'string' ? name.trim() : '').replace(/\.pdf$/i, '') || 'document';
  const safe = safeFileName(`${title}.pdf`);
  return /^[^.].*\.pdf$/i.test(safe) ? safe : 'document.pdf';
}

export async function openPdfExternally(
  request: { name?: unknown; bytes?: unknown },
  services: Partial<Services> = {},
): Promise<void> {
  const { tempRoot, openPath } = { ...systemServices(), ...services };
  const bytes = checkedBytes(request.bytes);
  await openRoot(tempRoot);
  await removeOldDocuments(tempRoot);
  const path = join(await mkdtemp(join(tempRoot, 'pdf-')), documentName(request.name));
  // The file is deleted after a day. Because it is read-only, PDF programs ask where to save a form that was filled in.
  await writeFile(path, bytes, { mode: 0o400 });
  const problem = await openPath(path);
  if (problem) throw new Error(`pdf:openExternally: ${problem}`);
}

export function installPdfHandler(): void {
  handlePageRequest(
    'pdf:openExternally',
    z.tuple([z.object({ name: z.unknown(), bytes: z.unknown() })]),
    async (_event, request) => {
      try {
        await openPdfExternally(request);
      } catch (error) {
        hostLog.warn(`[openPdfExternally] ${(error as Error).message}`);
        throw error;
      }
    },
    { from: fromMainPage },
  );
}
