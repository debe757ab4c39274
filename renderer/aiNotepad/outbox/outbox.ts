import { log } from '../../foundation/log/log';
import type { Id } from '../../server/endpoints/pathParts';
import { attempt, open } from '../notesCache/notesStore';
import type { UnconfirmedText } from '../saving/UnconfirmedText';
import type { SavedOutline } from '../state/outlineEdit';
import { resolveServerMeetingId } from './serverIds';
import { thisWindow } from './windows';

interface Waiting {
  /** Increasing number that gives the order of the changes. */
  seq: number;
  /** User who made the change. Other users neither see nor send it. */
  userId: string;
  meetingId: Id;
  /** Title of the note. Stored with the change, because sign-out deletes the note from this device. */
  title?: string;
  idempotencyKey: string;
  queuedAt: number;
  attempts: number;
  lastAttemptAt: number | null;
  /**
   * ID of the window in which the change was made. As long as this window is open, no other window sends the change.
   */
  madeIn?: string;
}

export interface NewNotePayload {
  text: string;
  title?: string;
  notebookId?: Id | null;
  structureWithAi?: boolean;
}

/** A change that the server may not have received yet. */
type OutboxChange =
  | { kind: 'create_note'; payload: NewNotePayload }
  | { kind: 'note_save'; payload: UnconfirmedText }
  | { kind: 'section_save'; payload: { section: string; content: unknown } }
  /** Unsaved text in a section's editor. It isn't sent until the user saves it. */
  | { kind: 'section_draft'; payload: { section: string; draft: unknown; base?: string | null } }
  | { kind: 'outline_save'; payload: SavedOutline }
  | { kind: 'pin'; payload: { pinned: boolean } }
  /**
   * `changedAt` is the time of the last change that the user has seen. If somebody has changed the note since, the note
   * isn't deleted. Null when this time is unknown.
   */
  | { kind: 'delete'; payload: { changedAt: number } | null }
  | { kind: 'restore'; payload: null };

export type OutboxEntry = Waiting & OutboxChange;
type Unnumbered<Entry> = Entry extends unknown ? Omit<Entry, 'seq'> : never;
export type NewOutboxEntry = Unnumbered<OutboxEntry>;
type Row = { seq?: number; [field: string]: unknown };

/** For these kinds of changes, only the latest one is kept for each note. */
const lastCounts: readonly OutboxEntry['kind'][] = ['pin', 'section_save'];

const isOf = (userId: string, meetingId?: Id) => (row: Row) =>
  row.userId === userId && (meetingId === undefined || String(row.meetingId) === String(meetingId));

/** Uses the note's current ID, because the note may have received its server ID since the change was made. */
const toRow = (entry: NewOutboxEntry): Row => ({
  madeIn: thisWindow,
  ...entry,
  meetingId: resolveServerMeetingId(entry.meetingId),
});

/** Replaces stored changes with new ones in a single transaction. Null if that failed. */
function replace(seqs: readonly number[], entries: readonly NewOutboxEntry[]): Promise<OutboxEntry[] | null> {
  return attempt<OutboxEntry[] | null>('replace', null, async (db) => {
    const change = db.transaction('notesOutboxStore', 'readwrite');
    const numbers = entries.map((entry) => change.store.add(toRow(entry)));
    await Promise.all([...seqs.map((seq) => change.store.delete(seq)), ...numbers, change.done]);
    return Promise.all(entries.map(async (entry, at) => ({ ...entry, seq: Number(await numbers[at]) }) as OutboxEntry));
  });
}

/** Stores a change and returns it with its `seq`. Null when that failed. */
const add = (entry: NewOutboxEntry): Promise<OutboxEntry | null> =>
  attempt<OutboxEntry | null>('add', null, async (db) => {
    const change = db.transaction('notesOutboxStore', 'readwrite');
    const number = change.store.add(toRow(entry));
    // Commits the transaction at once. Otherwise, the change could be lost if the page is being closed.
    change.commit();
    await change.done;
    return { ...entry, seq: Number(await number) };
  });

/** Overwrites a stored change. False when that failed. */
const put = (entry: OutboxEntry): Promise<boolean> =>
  attempt('outbox/put', false, async (db) => {
    const change = db.transaction('notesOutboxStore', 'readwrite');
    void change.store.put(toRow(entry));
    change.commit();
    await change.done;
    return true;
  });

/**
 * Stores a change and returns it with its `seq`, or null if that failed. Replaces older changes of the same kind if
 * only the latest one counts.
 */
async function enqueue(entry: NewOutboxEntry): Promise<OutboxEntry | null> {
  const db = await open();
  if (!db) {
    log.warn('[outbox/enqueue]', 'no cache — intent NOT queued');
    return null;
  }
  const same = (await read(entry.userId)).filter(
    ({ kind, meetingId }) => kind === entry.kind && String(meetingId) === String(entry.meetingId),
  );
  const outdated = lastCounts.includes(entry.kind) ? same.map(({ seq }) => seq) : [];
  const key = same[0]?.idempotencyKey ?? entry.idempotencyKey;
  return (await replace(outdated, [{ ...entry, idempotencyKey: key }]))?.[0] ?? null;
}

/** Returns the user's changes in the order in which they were made. */
function read(userId: string): Promise<OutboxEntry[]> {
  return attempt<OutboxEntry[]>('read', [], async (db) => {
    const rows = await db.getAll('notesOutboxStore');
    return rows.filter(isOf(userId)) as unknown as OutboxEntry[];
  });
}

async function remove(seqs: readonly number[]): Promise<boolean> {
  return seqs.length === 0 || (await replace(seqs, [])) !== null;
}

async function removeMeetingEntries(userId: string, meetingId: Id): Promise<number> {
  const seqs = (await read(userId)).filter((entry) => isOf(userId, meetingId)({ ...entry })).map(({ seq }) => seq);
  await remove(seqs);
  return seqs.length;
}

/** Updates stored changes, unless they have been deleted. Deletes those for which `change` returns null. */
function update(seqs: readonly number[], change: object | ((row: Row) => object | null)): Promise<boolean> {
  return attempt('outbox/update', false, async (db) => {
    const transaction = db.transaction('notesOutboxStore', 'readwrite');
    const rows = await Promise.all(seqs.map((seq) => transaction.store.get(seq)));
    for (const row of rows) {
      if (!row) continue;
      const fields = typeof change === 'function' ? change(row) : change;
      if (fields) void transaction.store.put({ ...row, ...fields });
      else void transaction.store.delete(row.seq as number);
    }
    await transaction.done;
    return rows.every((row) => row !== undefined);
  });
}

const markAttempt = (seq: number, fields: { attempts: number; lastAttemptAt: number }) => update([seq], fields);
const rekeyIdempotency = (seq: number, idempotencyKey: string) => update([seq], { idempotencyKey });

/**
 * Replaces the local ID of a note with its server ID in all stored changes, and deletes the change that created the
 * note. Both happen in one transaction, because a crash in between could create the note twice.
 */
async function rekey(userId: string, from: Id, to: Id, madeBy?: number): Promise<void> {
  await attempt('outbox/rekey', undefined, async (db) => {
    const change = db.transaction('notesOutboxStore', 'readwrite');
    const rows = (await change.store.getAll()).filter(isOf(userId, from));
    for (const row of rows) {
      if (row.seq === madeBy) void change.store.delete(row.seq as number);
      else void change.store.put({ ...row, meetingId: to });
    }
    await change.done;
    log.debug('[outbox/rekey]', `${rows.length} entry(ies) → ${to}`);
  });
}

/** Stores the changes that wait to be sent. None of its functions rejects. */
export const outbox = {
  add,
  put,
  enqueue,
  replace,
  read,
  remove,
  removeMeetingEntries,
  update,
  markAttempt,
  rekeyIdempotency,
  rekey,
};
