import { type DBSchema, openDB } from 'idb';
import { reopening } from '../../foundation/database/reopening';
import { withDuration } from './withDuration';

/**
 * Database of unsaved recordings. A recording is written to disk from the first second, and stays there until it is
 * saved elsewhere. It therefore needs little memory, and a crash loses at most the last second.
 */
interface RecordingSchema extends DBSchema {
  recordings: { key: string; value: RecordingFacts };
  chunks: { key: [recording: string, index: number]; value: Blob };
}

interface RecordingFacts {
  id: string;
  mimeType: string;
  startedAt: number;
  /** Length of the recording when its last chunk was written. */
  durationMs?: number;
  /** The user who made the recording. Null if nobody was signed in. */
  account: string | null;
}

export interface UnsavedRecording {
  id: string;
  startedAt: number;
  video: Blob;
}

interface StoredCopy {
  recordingId: string;
  forget: () => Promise<void>;
  /** Reads the whole recording again from the database. */
  read?: () => Promise<Blob>;
}

const storedCopies = new WeakMap<Blob, StoredCopy>();

export const setStoredCopy = (video: Blob, copy: StoredCopy): void => void storedCopies.set(video, copy);
export const recordingIdOf = (video: Blob): string | undefined => storedCopies.get(video)?.recordingId;
export const readVideo = async (video: Blob): Promise<Blob> => (await storedCopies.get(video)?.read?.()) ?? video;

/**
 * Deletes a recording from the database of unsaved recordings. Must be called when the recording has been saved to a
 * file or discarded.
 */
export async function deleteStoredVideo(video: Blob): Promise<void> {
  await storedCopies.get(video)?.forget();
}

const open = reopening((terminated) =>
  openDB<RecordingSchema>('unsavedRecordings', 1, {
    upgrade(db) {
      db.createObjectStore('recordings', { keyPath: 'id' });
      db.createObjectStore('chunks');
    },
    terminated,
  }),
);

const chunksOf = (id: string) => IDBKeyRange.bound([id, 0], [id, Number.POSITIVE_INFINITY]);

export const readChunks = async (id: string): Promise<Blob[]> => (await open()).getAll('chunks', chunksOf(id));

export async function keepRecording(id: string, mimeType: string, account: string | null = null): Promise<void> {
  await (await open()).put('recordings', { id, mimeType, startedAt: Date.now(), account });
}

/** Stores a part of a recording. The returned blob has the same content, but is on disk instead of in memory. */
export async function saveChunk(id: string, index: number, chunk: Blob, durationMs: number): Promise<Blob> {
  const db = await open();
  const change = db.transaction(['recordings', 'chunks'], 'readwrite');
  const recordings = change.objectStore('recordings');
  const facts = await recordings.get(id);
  await Promise.allSettled([
    change.objectStore('chunks').put(chunk, [id, index]),
    facts && recordings.put({ ...facts, durationMs }),
  ]);
  // If writing has failed, only `change.done` rejects with the actual reason, for example a full disk.
  await change.done;
  return (await db.get('chunks', [id, index])) ?? chunk;
}

export async function deleteStoredRecording(id: string): Promise<void> {
  const db = await open();
  const change = db.transaction(['recordings', 'chunks'], 'readwrite');
  await Promise.all([
    change.objectStore('recordings').delete(id),
    change.objectStore('chunks').delete(chunksOf(id)),
    change.done,
  ]);
}

/**
 * Returns the user's unsaved recordings, the oldest first. Deletes recordings that a crash interrupted while they were
 * starting.
 */
export async function listUnsavedRecordings(account: string | null = null): Promise<UnsavedRecording[]> {
  const db = await open();
  const recordings = await db.getAll('recordings');
  const kept: UnsavedRecording[] = [];
  for (const { id, mimeType, startedAt, durationMs, account: maker } of recordings) {
    if (maker && maker !== account) continue;
    const chunks = await readChunks(id);
    if (!chunks.length || durationMs === 0) {
      await deleteStoredRecording(id);
      continue;
    }
    const video = await withDuration(new Blob(chunks, { type: mimeType }), durationMs ?? 0);
    setStoredCopy(video, { recordingId: id, forget: () => deleteStoredRecording(id) });
    kept.push({ id, startedAt, video });
  }
  return kept.sort((a, b) => a.startedAt - b.startedAt);
}
