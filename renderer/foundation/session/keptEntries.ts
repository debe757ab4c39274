import type { z } from 'zod';
import { lastingStorage } from './lastingStorage';

/** The oldest go first. */
const MOST_ENTRIES = 20;

/**
 * What is being written in places of one kind, such as the rows of a list: it outlives the page, for the person who wrote
 * it. Nothing in place of an entry forgets it: it was sent, or thrown away.
 */
export function keptEntries<Entry>(name: string, schema: z.ZodType<Entry>, most = MOST_ENTRIES) {
  const keyOf = (account: string) => `${name}:${account}`;

  /** By place, the latest last. A record would put places that are numbers first. */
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
        // Without storage the text stands only where it is written.
      }
    },
  };
}

export type KeptEntries<Entry> = ReturnType<typeof keptEntries<Entry>>;
