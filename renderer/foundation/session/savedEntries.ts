import type { z } from 'zod';
import { persistentStorage } from './persistentStorage';

/** Maximum number of stored texts. The oldest ones are deleted. */
const MOST_ENTRIES = 20;

/**
 * Stores texts that the user hasn't finished, such as comments, so that they survive a restart. Each user only gets
 * their own texts. To delete a text, store null.
 */
export function savedEntries<Entry>(name: string, schema: z.ZodType<Entry>, most = MOST_ENTRIES) {
  const keyOf = (account: string) => `${name}:${account}`;

  /**
   * Returns the stored texts, keyed by their `place`, the latest last. A Map keeps this order even if the keys are
   * numbers.
   */
  function readAll(account: string): Map<string, unknown> {
    try {
      return new Map(JSON.parse(persistentStorage.getItem(keyOf(account)) ?? '[]'));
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
        if (latest.length === 0) persistentStorage.removeItem(keyOf(account));
        else persistentStorage.setItem(keyOf(account), JSON.stringify(latest));
      } catch {
        // If the text can't be stored, the user can still send it, but it is lost at a restart.
      }
    },
  };
}

export type SavedEntries<Entry> = ReturnType<typeof savedEntries<Entry>>;
