import type { z } from 'zod';
import { lastingStorage } from './lastingStorage';

/** The oldest go first. */
const MOST_ENTRIES = 20;

type Stored = Record<string, unknown>;

/**
 * What is being written in places of one kind, such as the rows of a list: it outlives the page, for the person who wrote
 * it. Nothing in place of an entry forgets it: it was sent, or thrown away.
 */
export function keptEntries<Entry>(name: string, schema: z.ZodType<Entry>) {
  const keyOf = (account: string) => `${name}:${account}`;

  function readAll(account: string): Stored {
    try {
      const stored: unknown = JSON.parse(lastingStorage.getItem(keyOf(account)) ?? '{}');
      return typeof stored === 'object' && stored !== null ? (stored as Stored) : {};
    } catch {
      return {};
    }
  }

  return {
    read: (account: string, place: string): Entry | null => schema.safeParse(readAll(account)[place]).data ?? null,

    all: (account: string): Entry[] =>
      Object.values(readAll(account)).flatMap((entry) => schema.safeParse(entry).data ?? []),

    keep(account: string, place: string, entry: Entry | null): void {
      const { [place]: known, ...others } = readAll(account);
      if (!entry && !known) return;
      const latest = Object.entries(entry ? { ...others, [place]: entry } : others).slice(-MOST_ENTRIES);
      try {
        if (latest.length === 0) lastingStorage.removeItem(keyOf(account));
        else lastingStorage.setItem(keyOf(account), JSON.stringify(Object.fromEntries(latest)));
      } catch {
        // Without storage the text stands only where it is written.
      }
    },
  };
}

export type KeptEntries<Entry> = ReturnType<typeof keptEntries<Entry>>;
