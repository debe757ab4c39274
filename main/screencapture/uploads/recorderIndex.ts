import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { replaceFile } from '../../../common/host/replaceFile';
import { hostLog } from '../../hostLog';
import { signedInUserKey } from '../../signedInUserKey';
import { defaultSaveDir, saveRootFor } from '../saving/captureFolders';

const entrySchema = z.object({
  recordingId: z.number(),
  url: z.string(),
  /** ISO 8601. */
  uploadedAt: z.string(),
  /** The company in whose library the recording is. Each company has its own recording IDs, starting at 1. */
  company: z.string().optional(),
  /**
   * Date of the annotations when this device last uploaded or opened them. A different date in the library means that
   * they have changed since then.
   */
  marksAt: z.string().optional(),
});
export type RecorderIndexEntry = z.infer<typeof entrySchema>;

/** The cloud recordings of the captures in a folder. Keyed by the capture's full path. */
type RecorderIndex = Record<string, RecorderIndexEntry>;

const INDEX = '.recorder-index.json';
/**
 * File with the index entries of recordings that were deleted from the library. If the user restores such a recording
 * from the recycle bin, its entries are needed again.
 */
const DELETED = '.recorder-deleted.json';

/** Returns an empty index if the text isn't valid. Leaves out invalid entries. */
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

/**
 * Throws when the index file exists but can't be read. If this returned an empty index instead, the next write would
 * delete all entries.
 */
async function readForChange(folder: string, name = INDEX): Promise<RecorderIndex> {
  try {
    return parseIndex(await readFile(join(folder, name), 'utf8'));
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code === 'ENOENT') return {};
    throw failure;
  }
}

/** Returns the cloud recordings of the captures in this folder. Empty if the index file is missing or can't be read. */
export const readRecorderIndex = (folder: string): Promise<RecorderIndex> => readForChange(folder).catch(() => ({}));

const companyOfNow = (): string | undefined => signedInUserKey()?.split('|')[0];

/**
 * Returns the cloud recording of a capture, except when it belongs to another company. Recording IDs are unique only
 * within a company, so a wrong recording could otherwise be overwritten or deleted.
 */
export function entryInCurrentCompany(index: RecorderIndex, savedPath: string): RecorderIndexEntry | undefined {
  const entry = index[savedPath];
  const company = companyOfNow();
  return entry?.company && company && entry.company !== company ? undefined : entry;
}

async function writeIndex(folder: string, index: RecorderIndex, name = INDEX): Promise<void> {
  await mkdir(folder, { recursive: true });
  await replaceFile(join(folder, name), JSON.stringify(index, null, 2));
}

const NOT_YET = new Date(0).toISOString();

/**
 * The last change to an index file. The next change waits for it, because two changes at the same time could lose an
 * entry.
 */
let lastChange: Promise<unknown> = Promise.resolve();

function inTurn<Result>(change: () => Promise<Result>): Promise<Result> {
  const result = lastChange.then(change);
  lastChange = result.catch(() => {});
  return result;
}

/**
 * Time at which the last upload of a capture began, keyed by path. If the file was changed later, the new version is
 * not uploaded yet.
 */
const sentAt = new Map<string, string>();

/** Called just before an upload reads the file. If the file changes later, it counts as not uploaded. */
export function recordUploadStart(savedPath: string): void {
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

/**
 * Called when the user has edited a screenshot from the library and saved it on this device. Adds the file to the
 * index, marked as not uploaded yet.
 */
export const addEditedCaptureEntry = (savedPath: string, recordingId: number, marksAt?: string): Promise<unknown> =>
  setRecorderIndexEntry(indexFolderFor(savedPath), savedPath, { recordingId, url: '', uploadedAt: NOT_YET, marksAt });

/**
 * Called when a recording was deleted from the library. Removes it from the index of this folder, and returns the paths
 * of its files on this device.
 */
export const removeRecorderIndexEntries = (folder: string, recordingId: number): Promise<string[]> =>
  inTurn(async () => {
    const index = await readForChange(folder);
    const entries = Object.entries(index);
    const isRemoved = ([path]: (typeof entries)[number]) =>
      entryInCurrentCompany(index, path)?.recordingId === recordingId;
    const removed = entries.filter(isRemoved);
    if (removed.length === 0) return [];
    await writeIndex(folder, Object.fromEntries(entries.filter((entry) => !isRemoved(entry))));
    for (const [path, { uploadedAt }] of removed) sentAt.set(path, uploadedAt);
    await readForChange(folder, DELETED)
      .then((deleted) => writeIndex(folder, { ...deleted, ...Object.fromEntries(removed) }, DELETED))
      .catch((failure) => hostLog.warn('[recorder] a deleted recording is not remembered', failure));
    return removed.map(([path]) => path);
  });

/**
 * Called when recordings were restored in the library. Adds them to the index of this folder again. Returns false if
 * none of them was uploaded from this folder.
 */
export const restoreRecorderIndexEntries = (folder: string, recordingIds: readonly number[]): Promise<boolean> =>
  inTurn(async () => {
    const deleted = await readForChange(folder, DELETED);
    const entries = Object.entries(deleted);
    const isBack = ([path]: (typeof entries)[number]) =>
      recordingIds.some((id) => id === entryInCurrentCompany(deleted, path)?.recordingId);
    const back = entries.filter(isBack);
    if (back.length === 0) return false;
    // If the user has uploaded a capture again since its recording was deleted, the entry of the new upload is kept.
    await writeIndex(folder, { ...Object.fromEntries(back), ...(await readForChange(folder)) });
    await writeIndex(folder, Object.fromEntries(entries.filter((entry) => !isBack(entry))), DELETED);
    return true;
  });

export const indexFolderFor = (savedPath: string): string => saveRootFor(savedPath)?.folder ?? defaultSaveDir();

/** Returns the ID of the capture's cloud recording. Null when it has none. */
export async function cloudRecordingIdFor(savedPath: string): Promise<number | null> {
  try {
    return entryInCurrentCompany(await readRecorderIndex(indexFolderFor(savedPath)), savedPath)?.recordingId ?? null;
  } catch {
    return null;
  }
}
