import { log } from '../../foundation/log/log';
import type { Id } from '../../server/endpoints/pathParts';
import { attempt, open } from '../notesCache/notesStore';
import type { KeptText } from '../saving/KeptText';
import type { KeptOutline } from '../state/outlineEdit';
import { resolveServerMeetingId } from './serverIds';
import { thisWindow } from './windows';

interface Waiting {
  /** The order in which the changes were made. */
  seq: number;
  /** Who made it: nobody else sends or sees it. */
  userId: string;
  meetingId: Id;
  /** What the note was called: after a sign-out the device knows no more of it. */
  title?: string;
  idempotencyKey: string;
  queuedAt: number;
  attempts: number;
  lastAttemptAt: number | null;
  /** The window that made it, and sends it while it lives. */
  madeIn?: string;
}

export interface NewNotePayload {
  text: string;
  title?: string;
  notebookId?: Id | null;
  structureWithAi?: boolean;
}

/** A change of the person's that the server may not have yet. */
type OutboxChange =
  | { kind: 'create_note'; payload: NewNotePayload }
  | { kind: 'note_save'; payload: KeptText }
  | { kind: 'section_save'; payload: { section: string; content: unknown } }
  /** What is being written in a section. It is sent only when the person says so. */
  | { kind: 'section_draft'; payload: { section: string; draft: unknown; base?: string | null } }
  | { kind: 'outline_save'; payload: KeptOutline }
  | { kind: 'pin'; payload: { pinned: boolean } }
  /** When the note had last changed, as the person who deleted it knew. */
  | { kind: 'delete'; payload: { changedAt: number } }
  | { kind: 'restore'; payload: null };

export type OutboxEntry = Waiting & OutboxChange;
type Unnumbered<Entry> = Entry extends unknown ? Omit<Entry, 'seq'> : never;
export type NewOutboxEntry = Unnumbered<OutboxEntry>;
type Row = { seq?: number; [field: string]: unknown };

/** Of these only the last of a note counts. */
const lastCounts: readonly OutboxEntry['kind'][] = ['pin', 'section_save'];

const isOf = (userId: string, meetingId?: Id) => (row: Row) =>
  row.userId === userId && (meetingId === undefined || String(row.meetingId) === String(meetingId));

/** The note may have got its id since the entry was made. */
const toRow = (entry: NewOutboxEntry): Row => ({
  madeIn: thisWindow,
  ...entry,
  meetingId: resolveServerMeetingId(entry.meetingId),
});

/** Puts entries in place of others, all at once. Null when nothing was changed. */
function replace(seqs: readonly number[], entries: readonly NewOutboxEntry[]): Promise<OutboxEntry[] | null> {
  return attempt<OutboxEntry[] | null>('replace', null, async (db) => {
    const change = db.transaction('notesOutboxStore', 'readwrite');
    const numbers = entries.map((entry) => change.store.add(toRow(entry)));
    await Promise.all([...seqs.map((seq) => change.store.delete(seq)), ...numbers, change.done]);
    return Promise.all(entries.map(async (entry, at) => ({ ...entry, seq: Number(await numbers[at]) }) as OutboxEntry));
  });
}

/** Null when it could not be kept. */
const add = (entry: NewOutboxEntry): Promise<OutboxEntry | null> =>
  attempt<OutboxEntry | null>('add', null, async (db) => {
    const change = db.transaction('notesOutboxStore', 'readwrite');
    const number = change.store.add(toRow(entry));
    // Said at once: a page that is being left lives too short for the engine to see that nothing follows.
    change.commit();
    await change.done;
    return { ...entry, seq: Number(await number) };
  });

/** Writes an entry anew. */
const put = (entry: OutboxEntry): Promise<boolean> =>
  attempt('outbox/put', false, async (db) => {
    const change = db.transaction('notesOutboxStore', 'readwrite');
    void change.store.put(toRow(entry));
    change.commit();
    await change.done;
    return true;
  });

/** Gives the entry with its number; null when it could not be kept. */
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

/** The person's changes, in the order in which they were made. */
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

/** Lays fields over entries that are still there. A change that gives null takes its entry out. */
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
 * The server has given a note its id, which all that waits for the note gets. What has made the note goes in the same step:
 * a page that ends in between would make it twice, or leave its words to nobody.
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

/** The changes that wait on this device for their server. Nothing here rejects. */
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
