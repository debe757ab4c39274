import type { Id } from '../../server/endpoints/pathParts';
import { type NewOutboxEntry, type OutboxEntry, outbox } from '../outbox/outbox';
import { showThisWindow } from '../outbox/windows';

/**
 * A change to a note. `seq` is its ID in the database on this device, or undefined if the change couldn't be stored,
 * for example because the disk is full.
 */
export type HandedEntry = NewOutboxEntry & { seq?: number };

interface Growing {
  entry: HandedEntry;
  written: Promise<unknown>;
}

/**
 * Changes that the user is still typing. They are already stored on this device, but aren't sent before `handOver` is
 * called.
 */
const growing = new Map<string, Growing>();

export const forgetGrowing = (): void => growing.clear();

async function write(entry: HandedEntry): Promise<void> {
  const { seq, ...anew } = entry;
  if (seq !== undefined && (await outbox.put(entry as OutboxEntry))) return;
  // If the stored change couldn't be overwritten, the newer text is stored as a second change. Both are then sent.
  entry.seq = (await outbox.add(anew))?.seq;
}

export const growingEntry = (key: string): HandedEntry | undefined => growing.get(key)?.entry;

export const isGrowing = (seq: number): boolean => [...growing.values()].some(({ entry }) => entry.seq === seq);

export function keepGrowing(key: string, entry: HandedEntry): void {
  showThisWindow();
  const current = growing.get(key) ?? { entry, written: Promise.resolve() };
  current.entry = Object.assign(current.entry, entry);
  growing.set(key, current);
  // The first write gives the change its `seq`, so later writes wait for it. Once `seq` is known, each write starts at
  // once, because the page may be closing.
  current.written = entry.seq === undefined ? current.written.then(() => write(current.entry)) : write(current.entry);
}

/**
 * Called for a change that was stored before this page was loaded. If the user continues to type, the newer text
 * overwrites the stored change.
 */
export function adoptGrowing(key: string, entry: OutboxEntry): void {
  growing.set(key, { entry, written: Promise.resolve() });
}

/**
 * Returns a change so that it can be sent. Text that is typed later becomes a new change. Null when there is nothing to
 * send.
 */
export async function handOver(key: string): Promise<HandedEntry | null> {
  const current = growing.get(key);
  if (!current) return null;
  growing.delete(key);
  await current.written;
  return current.entry;
}

/**
 * Called when a change could be neither stored nor sent. It becomes part of the next change, so that both are sent
 * together.
 */
export function takeBack(key: string, entry: HandedEntry): void {
  const current = growing.get(key);
  if (!current) growing.set(key, { entry, written: Promise.resolve() });
  else if (entry.kind === 'note_save' && current.entry.kind === 'note_save')
    current.entry.payload = { ...current.entry.payload, base: entry.payload.base };
}

/** Deletes a change that doesn't have to be sent any more. */
export async function dropGrowing(key: string): Promise<void> {
  const seq = (await handOver(key))?.seq;
  if (seq !== undefined) await outbox.remove([seq]);
}

export function renameGrowing(from: Id, to: Id): void {
  const current = growing.get(String(from));
  if (!current) return;
  growing.delete(String(from));
  // If the user has already typed something under the new ID, the earlier text is sent as a separate change.
  if (!growing.has(String(to))) growing.set(String(to), current);
}
