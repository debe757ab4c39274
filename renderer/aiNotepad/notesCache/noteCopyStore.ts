import { isRecord } from '../../../common/isRecord';
import { log } from '../../foundation/log/log';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { MeetingArtifacts, MeetingTranscriptSegment } from '../state/contentState';
import { notesCacheKey } from './noteKeys';
import { deleteKeys, getOne, putAll, type Row } from './notesStore';

const MAX_COPIES = 40;
/** Limits for all copies together and for a single one, measured as the length of the JSON text. */
const MAX_ALL_BYTES = 8 * 1024 * 1024;
const MAX_COPY_BYTES = 512 * 1024;
const MAX_SEGMENTS = 100;
const VERSION = 1;

/** The parts of a note other than the user's text. */
export interface NoteCopy {
  artifacts: MeetingArtifacts | null;
  actionItems: NotepadActionItem[] | null;
  transcript: { ready: boolean; segments: MeetingTranscriptSegment[] } | null;
}

interface IndexEntry {
  id: string;
  /**
   * Time when the copy was written. The oldest copies are deleted first, so a newer copy always gets a later time, even
   * if the clock was set back.
   */
  at: number;
  bytes: number;
}

const copyKey = (userId: string, id: string) => notesCacheKey(userId, `opencopy-${id}`);
const indexKey = (userId: string) => notesCacheKey(userId, 'opencopies');

function bytesOf(value: unknown): number {
  try {
    return JSON.stringify(value).length;
  } catch {
    return Number.POSITIVE_INFINITY;
  }
}

async function readIndex(key: string): Promise<IndexEntry[]> {
  const row = await getOne('notesMetaStore', key);
  const entries: unknown[] = row?.v === VERSION && Array.isArray(row.entries) ? row.entries : [];
  const isWhole = (entry: unknown): entry is IndexEntry =>
    isRecord(entry) && typeof entry.id === 'string' && Number.isFinite(entry.at) && Number.isFinite(entry.bytes);
  return entries.filter(isWhole);
}

/** Returns the newest copies of notes that fit into the storage limits. */
function chooseCopiesToKeep(entries: readonly IndexEntry[]): IndexEntry[] {
  const newestFirst = [...entries].sort((one, other) => other.at - one.at || (one.id < other.id ? -1 : 1));
  let total = 0;
  const end = newestFirst.findIndex(({ bytes }, place) => {
    total += bytes;
    return place >= MAX_COPIES || total > MAX_ALL_BYTES;
  });
  return end < 0 ? newestFirst : newestFirst.slice(0, end);
}

async function writeNow(userId: string, id: string, copy: NoteCopy): Promise<boolean> {
  const [key, keyOfIndex] = [copyKey(userId, id), indexKey(userId)];
  if (!key || !keyOfIndex) return false;
  const others = (await readIndex(keyOfIndex)).filter((entry) => entry.id !== id);
  const cachedAt = Math.max(Date.now(), ...others.map(({ at }) => at + 1));
  const { transcript } = copy;
  const row: Row & NoteCopy = {
    ...copy,
    key,
    meetingId: id,
    transcript: transcript && { ...transcript, segments: transcript.segments.slice(0, MAX_SEGMENTS) },
    cachedAt,
    v: VERSION,
  };
  if (bytesOf(row) > MAX_COPY_BYTES) row.transcript = null;
  const bytes = bytesOf(row);
  const indexOf = (entries: readonly IndexEntry[]): Row => ({ key: keyOfIndex, entries, v: VERSION });
  if (bytes > MAX_COPY_BYTES) {
    await deleteKeys('notesMetaStore', [key]);
    await putAll('notesMetaStore', [indexOf(others)]);
    log.debug('[notesCache/openCopy]', `note ${id} too large to keep (${bytes})`);
    return false;
  }
  const all = [...others, { id, at: cachedAt, bytes }];
  const kept = chooseCopiesToKeep(all);
  const isWritten = await putAll('notesMetaStore', [row, indexOf(kept)]);
  if (!isWritten) log.warn('[notesCache/openCopy]', `could not keep note ${id}`);
  const dropped = all.filter((entry) => !kept.includes(entry)).map((entry) => copyKey(userId, entry.id) ?? '');
  await deleteKeys('notesMetaStore', dropped);
  return isWritten && kept.some((entry) => entry.id === id);
}

/** Copies are written one after the other, because each write updates the shared list of copies. */
let lastWrite: Promise<unknown> = Promise.resolve();

/** Returns true if the copy was stored. */
export function writeCopy(userId: string, id: string, copy: NoteCopy): Promise<boolean> {
  const write = lastWrite.then(() => writeNow(userId, id, copy));
  lastWrite = write.catch(() => {});
  return write;
}

export async function readCopy(userId: string, id: string): Promise<NoteCopy | null> {
  const key = copyKey(userId, id);
  const row = key ? await getOne('notesMetaStore', key) : null;
  if (row?.v !== VERSION || row.meetingId !== id) return null;
  const { artifacts, actionItems, transcript } = row;
  const segments = isRecord(transcript) && Array.isArray(transcript.segments) ? transcript.segments : null;
  return {
    artifacts: isRecord(artifacts) ? (artifacts as unknown as MeetingArtifacts) : null,
    actionItems: Array.isArray(actionItems) ? actionItems.filter((item) => isRecord(item) && item.id) : null,
    transcript: segments && {
      ready: (transcript as { ready?: unknown }).ready !== false,
      segments: segments.filter(isRecord) as unknown as MeetingTranscriptSegment[],
    },
  };
}
