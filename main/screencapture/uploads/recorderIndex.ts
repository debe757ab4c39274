import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { replaceFile } from '../../../common/host/replaceFile';
import { hostLog } from '../../hostLog';
import { signedInPerson } from '../../signedInPerson';
import { defaultSaveDir, saveRootFor } from '../saving/captureFolders';

const entrySchema = z.object({
  recordingId: z.number(),
  url: z.string(),
  /** ISO 8601. */
  uploadedAt: z.string(),
  /** In whose library it is, as each counts its recordings from one on. */
  company: z.string().optional(),
  /** When the marks were saved that the library had from here, or that were opened from there. */
  marksAt: z.string().optional(),
});
export type RecorderIndexEntry = z.infer<typeof entrySchema>;

/** Which capture of a folder became which recording in the cloud, by the capture's full path. */
type RecorderIndex = Record<string, RecorderIndexEntry>;

const INDEX = '.recorder-index.json';
/** Of recordings that left the library, written in the same way: they may come back from the recycle bin. */
const DELETED = '.recorder-deleted.json';

/** No text, or one that isn't an index, counts as an empty one. */
function parseIndex(text: string): RecorderIndex {
  try {
    const content: unknown = JSON.parse(text);
    if (typeof content !== 'object' || content === null || Array.isArray(content)) return {};
    const entries = Object.entries(content).flatMap(([path, value]) => {
      const entry = entrySchema.safeParse(value);
      return entry.success ? [[path, entry.data] as const] : [];
    });
    return Object.fromEntries(entries);
  } catch {
    return {};
  }
}

/** Fails when there is an index that can't be read just now: writing it anew would lose all that it holds. */
async function readForChange(folder: string, name = INDEX): Promise<RecorderIndex> {
  try {
    return parseIndex(await readFile(join(folder, name), 'utf8'));
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code === 'ENOENT') return {};
    throw failure;
  }
}

/** Anything that can't be read counts as not there. */
export const readRecorderIndex = (folder: string): Promise<RecorderIndex> => readForChange(folder).catch(() => ({}));

const companyOfNow = (): string | undefined => signedInPerson()?.split('|')[0];

/** What the present company has of a capture: another one's recording of that number would be overwritten, or deleted. */
export function entryOfNow(index: RecorderIndex, savedPath: string): RecorderIndexEntry | undefined {
  const entry = index[savedPath];
  const company = companyOfNow();
  return entry?.company && company && entry.company !== company ? undefined : entry;
}

async function writeIndex(folder: string, index: RecorderIndex, name = INDEX): Promise<void> {
  await mkdir(folder, { recursive: true });
  await replaceFile(join(folder, name), JSON.stringify(index, null, 2));
}

const NOT_YET = new Date(0).toISOString();

/** Changes read the file and write it again: two uploads that end together would lose each other's entry. */
let lastChange: Promise<unknown> = Promise.resolve();

function inTurn<Result>(change: () => Promise<Result>): Promise<Result> {
  const result = lastChange.then(change);
  lastChange = result.catch(() => {});
  return result;
}

/**
 * Since when the cloud has what lay at a path. A capture may be changed while the rest of its upload goes on, or before a
 * deletion that is taken back: the new one is on this device alone, and must not pass for safe.
 */
const sentAt = new Map<string, string>();

/** Its upload begins to read the file. */
export function noteSending(savedPath: string): void {
  sentAt.set(savedPath, new Date().toISOString());
}

export const setRecorderIndexEntry = (
  folder: string,
  savedPath: string,
  {
    recordingId,
    url,
    uploadedAt = sentAt.get(savedPath) ?? new Date().toISOString(),
    company = companyOfNow(),
    marksAt,
  }: Omit<RecorderIndexEntry, 'uploadedAt'> & { uploadedAt?: string },
): Promise<RecorderIndex> =>
  inTurn(async () => {
    const entry = { recordingId, url, uploadedAt, ...(company && { company }), ...(marksAt && { marksAt }) };
    const index = { ...(await readForChange(folder)), [savedPath]: entry };
    await writeIndex(folder, index);
    return index;
  });

/** What was drawn on a screenshot of the library lies here now: it is that recording's next state, yet to be uploaded. */
export const noteNextState = (savedPath: string, recordingId: number, marksAt?: string): Promise<unknown> =>
  setRecorderIndexEntry(indexFolderFor(savedPath), savedPath, { recordingId, url: '', uploadedAt: NOT_YET, marksAt });

/** The captures that were this recording. */
export const removeRecorderIndexEntries = (folder: string, recordingId: number): Promise<string[]> =>
  inTurn(async () => {
    const index = await readForChange(folder);
    const entries = Object.entries(index);
    const isRemoved = ([path]: (typeof entries)[number]) => entryOfNow(index, path)?.recordingId === recordingId;
    const removed = entries.filter(isRemoved);
    if (removed.length === 0) return [];
    await writeIndex(folder, Object.fromEntries(entries.filter((entry) => !isRemoved(entry))));
    for (const [path, { uploadedAt }] of removed) sentAt.set(path, uploadedAt);
    await readForChange(folder, DELETED)
      .then((deleted) => writeIndex(folder, { ...deleted, ...Object.fromEntries(removed) }, DELETED))
      .catch((failure) => hostLog.warn('[recorder] a deleted recording is not remembered', failure));
    return removed.map(([path]) => path);
  });

/** For recordings that are in the library again. Answers whether one of them is a capture of this folder. */
export const restoreRecorderIndexEntries = (folder: string, recordingIds: readonly number[]): Promise<boolean> =>
  inTurn(async () => {
    const deleted = await readForChange(folder, DELETED);
    const entries = Object.entries(deleted);
    const isBack = ([path]: (typeof entries)[number]) =>
      recordingIds.some((id) => id === entryOfNow(deleted, path)?.recordingId);
    const back = entries.filter(isBack);
    if (back.length === 0) return false;
    // A capture that was uploaded anew meanwhile is that recording now.
    await writeIndex(folder, { ...Object.fromEntries(back), ...(await readForChange(folder)) });
    await writeIndex(folder, Object.fromEntries(entries.filter((entry) => !isBack(entry))), DELETED);
    return true;
  });

/** The folder whose index tells of a capture. */
export const indexFolderFor = (savedPath: string): string => saveRootFor(savedPath)?.folder ?? defaultSaveDir();

/** The cloud recording of a saved capture, or none. */
export async function cloudRecordingIdFor(savedPath: string): Promise<number | null> {
  try {
    return entryOfNow(await readRecorderIndex(indexFolderFor(savedPath)), savedPath)?.recordingId ?? null;
  } catch {
    return null;
  }
}
