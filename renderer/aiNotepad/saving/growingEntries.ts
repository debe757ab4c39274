import type { Id } from '../../server/endpoints/pathParts';
import { type NewOutboxEntry, type OutboxEntry, outbox } from '../outbox/outbox';
import { showThisWindow } from '../outbox/windows';

/** An entry without a number could not be kept on the device. */
export type HandedEntry = NewOutboxEntry & { seq?: number };

interface Growing {
  entry: HandedEntry;
  written: Promise<unknown>;
}

/** Entries of the outbox that are written anew while the person goes on typing. Nobody sends them yet. */
const growing = new Map<string, Growing>();

export const forgetGrowing = (): void => growing.clear();

async function write(entry: HandedEntry): Promise<void> {
  const { seq, ...anew } = entry;
  if (seq !== undefined && (await outbox.put(entry as OutboxEntry))) return;
  // When a disk is full the device may have older words of it: those are sent by themselves.
  entry.seq = (await outbox.add(anew))?.seq;
}

export const growingEntry = (key: string): HandedEntry | undefined => growing.get(key)?.entry;

export const isGrowing = (seq: number): boolean => [...growing.values()].some(({ entry }) => entry.seq === seq);

export function keepGrowing(key: string, entry: HandedEntry): void {
  showThisWindow();
  const current = growing.get(key) ?? { entry, written: Promise.resolve() };
  current.entry = Object.assign(current.entry, entry);
  growing.set(key, current);
  // Only the first write has to be waited for, since it gives the entry its number. The page may be ending.
  current.written = entry.seq === undefined ? current.written.then(() => write(current.entry)) : write(current.entry);
}

/** Goes on with an entry that an earlier page has left. */
export function adoptGrowing(key: string, entry: OutboxEntry): void {
  growing.set(key, { entry, written: Promise.resolve() });
}

/** Closes the entry, which may be sent now: what follows is one of its own. */
export async function handOver(key: string): Promise<HandedEntry | null> {
  const current = growing.get(key);
  if (!current) return null;
  growing.delete(key);
  await current.written;
  return current.entry;
}

/** What could be neither kept nor sent is handed over once more, with what was typed since. */
export function takeBack(key: string, entry: HandedEntry): void {
  const current = growing.get(key);
  if (!current) growing.set(key, { entry, written: Promise.resolve() });
  else if (entry.kind === 'note_save' && current.entry.kind === 'note_save')
    current.entry.payload = { ...current.entry.payload, base: entry.payload.base };
}

/** The person has taken back what they typed. */
export async function dropGrowing(key: string): Promise<void> {
  const seq = (await handOver(key))?.seq;
  if (seq !== undefined) await outbox.remove([seq]);
}

export function renameGrowing(from: Id, to: Id): void {
  const current = growing.get(String(from));
  if (!current) return;
  growing.delete(String(from));
  // Where somebody writes under the new id already, what was written under the old one is sent by itself.
  if (!growing.has(String(to))) growing.set(String(to), current);
}
