import type { Id } from '../../server/endpoints/pathParts';
import { type NewOutboxEntry, type OutboxEntry, outbox } from '../outbox/outbox';
import { showThisWindow } from '../outbox/windows';

/** An entry without a number couldn't be stored on the device. */
export type HandedEntry = NewOutboxEntry & { seq?: number };

interface Growing {
  entry: HandedEntry;
  written: Promise<unknown>;
}

/** Entries of the outbox that are rewritten while the user continues to type. They aren't sent yet. */
const growing = new Map<string, Growing>();

export const forgetGrowing = (): void => growing.clear();

async function write(entry: HandedEntry): Promise<void> {
  const { seq, ...anew } = entry;
  if (seq !== undefined && (await outbox.put(entry as OutboxEntry))) return;
  // If the disk is full, the device may still have an older version of the text, which is sent separately.
  entry.seq = (await outbox.add(anew))?.seq;
}

export const growingEntry = (key: string): HandedEntry | undefined => growing.get(key)?.entry;

export const isGrowing = (seq: number): boolean => [...growing.values()].some(({ entry }) => entry.seq === seq);

export function keepGrowing(key: string, entry: HandedEntry): void {
  showThisWindow();
  const current = growing.get(key) ?? { entry, written: Promise.resolve() };
  current.entry = Object.assign(current.entry, entry);
  growing.set(key, current);
  // Only the first write must be waited for, because it gives the entry its number. Later ones start at once, because
  // the page may be closing.
  current.written = entry.seq === undefined ? current.written.then(() => write(current.entry)) : write(current.entry);
}

/** Continues an entry that an earlier page has left. */
export function adoptGrowing(key: string, entry: OutboxEntry): void {
  growing.set(key, { entry, written: Promise.resolve() });
}

/** Closes an entry, so that it can be sent. Text that is typed later goes into a new entry. */
export async function handOver(key: string): Promise<HandedEntry | null> {
  const current = growing.get(key);
  if (!current) return null;
  growing.delete(key);
  await current.written;
  return current.entry;
}

/** Reopens an entry that could be neither stored nor sent. It is handed over again together with newer text. */
export function takeBack(key: string, entry: HandedEntry): void {
  const current = growing.get(key);
  if (!current) growing.set(key, { entry, written: Promise.resolve() });
  else if (entry.kind === 'note_save' && current.entry.kind === 'note_save')
    current.entry.payload = { ...current.entry.payload, base: entry.payload.base };
}

/** Deletes an entry that doesn't have to be sent any more. */
export async function dropGrowing(key: string): Promise<void> {
  const seq = (await handOver(key))?.seq;
  if (seq !== undefined) await outbox.remove([seq]);
}

export function renameGrowing(from: Id, to: Id): void {
  const current = growing.get(String(from));
  if (!current) return;
  growing.delete(String(from));
  // If the user is already typing under the new ID, the text written under the old one is sent separately.
  if (!growing.has(String(to))) growing.set(String(to), current);
}
