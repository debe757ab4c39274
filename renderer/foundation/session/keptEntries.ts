import type { z } from 'zod';
import { lastingStorage } from './lastingStorage';

/** Maximum number of stored texts. The oldest ones are deleted. */
const MOST_ENTRIES = 20;

/**
 * Stores unfinished texts of one kind, for example those in the rows of a list. They survive a restart, and belong to
 * the user who wrote them. Storing null deletes a text that was sent or discarded.
 */
export function keptEntries<Entry>(name: string, schema: z.ZodType<Entry>, most = MOST_ENTRIES) {
  const keyOf = (account: string) => `${name}:${account}`;

  /** Keyed by the `place` of the text, with the latest entry last. A plain object would put numeric keys first. */
  function readAll(account: string): Map<string, unknown> {
    try {
      return new Map(JSON.parse(lastingStorage.getItem(keyOf(account)) ?? '[]'));
    } catch {
      return new Map();
    }
  }

  return {
    read: (account: string, place: string): Entry | null => schema.safeParse(readAll(account).get(place)).data ?? null,

    places: (account: string): string[] => [...readAll(account).keys()],

    all: (account: string): Entry[] =>
      [...readAll(account).values()].flatMap((entry) => schema.safeParse(entry).data ?? []),

    keep(account: string, place: string, entry: Entry | null): void {
      const entries = readAll(account);
      if (!entries.delete(place) && !entry) return;
      if (entry) entries.set(place, entry);
      const latest = [...entries].slice(-most);
      try {
        if (latest.length === 0) lastingStorage.removeItem(keyOf(account));
        else lastingStorage.setItem(keyOf(account), JSON.stringify(latest));
      } catch {
        // If the text can't be stored, it only exists in its field.
      }
    },
  };
}

export type KeptEntries<Entry> = ReturnType<typeof keptEntries<Entry>>;
