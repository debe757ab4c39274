import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { defaultSaveDir, saveRootFor } from '../saving/captureFolders';
import { replaceFile } from '../saving/replaceFile';

const entrySchema = z.object({
  recordingId: z.number(),
  url: z.string(),
  /** ISO 8601. */
  uploadedAt: z.string(),
});
export type RecorderIndexEntry = z.infer<typeof entrySchema>;

/** Which capture of a folder became which recording in the cloud, by the capture's full path. */
export type RecorderIndex = Record<string, RecorderIndexEntry>;

const indexPath = (folder: string): string => join(folder, '.recorder-index.json');

/** Anything that can't be read counts as not there. */
export async function readRecorderIndex(folder: string): Promise<RecorderIndex> {
  try {
    const content: unknown = JSON.parse(await readFile(indexPath(folder), 'utf8'));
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

async function writeIndex(folder: string, index: RecorderIndex): Promise<void> {
  await mkdir(folder, { recursive: true });
  await replaceFile(indexPath(folder), JSON.stringify(index, null, 2));
}

/** Changes read the file and write it again: two uploads that end together would lose each other's entry. */
let lastChange: Promise<unknown> = Promise.resolve();

function inTurn<Result>(change: () => Promise<Result>): Promise<Result> {
  const result = lastChange.then(change);
  lastChange = result.catch(() => {});
  return result;
}

export const setRecorderIndexEntry = (
  folder: string,
  savedPath: string,
  {
    recordingId,
    url,
    uploadedAt = new Date().toISOString(),
  }: Omit<RecorderIndexEntry, 'uploadedAt'> & { uploadedAt?: string },
): Promise<RecorderIndex> =>
  inTurn(async () => {
    const index = { ...(await readRecorderIndex(folder)), [savedPath]: { recordingId, url, uploadedAt } };
    await writeIndex(folder, index);
    return index;
  });

/** The captures that were this recording. */
export const removeRecorderIndexEntries = (folder: string, recordingId: number): Promise<string[]> =>
  inTurn(async () => {
    const entries = Object.entries(await readRecorderIndex(folder));
    const isRemoved = ([, entry]: (typeof entries)[number]) => entry.recordingId === recordingId;
    const removed = entries.filter(isRemoved).map(([path]) => path);
    if (removed.length > 0) await writeIndex(folder, Object.fromEntries(entries.filter((entry) => !isRemoved(entry))));
    return removed;
  });

/** The folder whose index tells of a capture. */
export const indexFolderFor = (savedPath: string): string => saveRootFor(savedPath)?.folder ?? defaultSaveDir();

/** The cloud recording of a saved capture, or none. */
export async function cloudRecordingIdFor(savedPath: string): Promise<number | null> {
  try {
    return (await readRecorderIndex(indexFolderFor(savedPath)))[savedPath]?.recordingId ?? null;
  } catch {
    return null;
  }
}
