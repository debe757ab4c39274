import type { Id } from '../../server/endpoints/pathParts';
import { type NewOutboxEntry, type OutboxEntry, outbox } from '../outbox/outbox';
import { announceThisWindow } from '../outbox/windows';

/**
 * A change to a note. `seq` is its ID in the database on this device, or undefined if the change couldn't be stored,
 * for example because the disk is full.
 */
export type PendingEntry = NewOutboxEntry & { seq?: number };

interface ActiveEntry {
  entry: PendingEntry;
  written: Promise<unknown>;
}

/**
 * Changes that the user is still typing. They are already stored on this device, but aren't sent before
 * `takeActiveEntry` is called.
 */
const activeEntries = new Map<string, ActiveEntry>();

export const clearActiveEntries = (): void => activeEntries.clear();

async function write(entry: PendingEntry): Promise<void> {
  const { seq, ...anew } = entry;
  if (seq !== undefined && (await outbox.put(entry as OutboxEntry))) return;
  // If the stored change couldn't be overwritten, the newer text is stored as a second change. Both are then sent.
  entry.seq = (await outbox.add(anew))?.seq;
}

export const activeEntry = (key: string): PendingEntry | undefined => activeEntries.get(key)?.entry;

export const isEntryActive = (seq: number): boolean =>
  [...activeEntries.values()].some(({ entry }) => entry.seq === seq);

export function saveActiveEntry(key: string, entry: PendingEntry): void {
  announceThisWindow();
  const current = activeEntries.get(key) ?? { entry, written: Promise.resolve() };
  current.entry = Object.assign(current.entry, entry);
  activeEntries.set(key, current);
  // The first write gives the change its `seq`, so later writes wait for it. Once `seq` is known, each write starts at
  // once, because the page may be closing.
  current.written = entry.seq === undefined ? current.written.then(() => write(current.entry)) : write(current.entry);
}

/**
 * Called for a change that was stored before this page was loaded. If the user continues to type, the newer text
 * overwrites the stored change.
 */
export function resumeEntry(key: string, entry: OutboxEntry): void {
  activeEntries.set(key, { entry, written: Promise.resolve() });
}

/**
 * Returns a change so that it can be sent. Text that is typed later becomes a new change. Null when there is nothing to
 * send.
 */
export async function takeActiveEntry(key: string): Promise<PendingEntry | null> {
  const current = activeEntries.get(key);
  if (!current) return null;
  activeEntries.delete(key);
  await current.written;
  return current.entry;
}

/**
 * Called when a change could be neither stored nor sent. It becomes part of the next change, so that both are sent
 * together.
 */
export function restoreActiveEntry(key: string, entry: PendingEntry): void {
  const current = activeEntries.get(key);
  if (!current) activeEntries.set(key, { entry, written: Promise.resolve() });
  else if (entry.kind === 'note_save' && current.entry.kind === 'note_save')
    current.entry.payload = { ...current.entry.payload, base: entry.payload.base };
}

/** Deletes a change that doesn't have to be sent any more. */
export async function discardActiveEntry(key: string): Promise<void> {
  const seq = (await takeActiveEntry(key))?.seq;
  if (seq !== undefined) await outbox.remove([seq]);
}

export function rekeyActiveEntry(from: Id, to: Id): void {
  const current = activeEntries.get(String(from));
  if (!current) return;
  activeEntries.delete(String(from));
  // If the user has already typed something under the new ID, the earlier text is sent as a separate change.
  if (!activeEntries.has(String(to))) activeEntries.set(String(to), current);
}
