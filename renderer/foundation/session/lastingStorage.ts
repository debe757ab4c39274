import { type DBSchema, openDB } from 'idb';
import { reopening } from '../database/reopening';
import { log } from '../log/log';

interface LastingSchema extends DBSchema {
  /** By key; empty for what was removed. */
  entries: { key: string; value: string };
}

const openEntries = reopening((terminated) =>
  openDB<LastingSchema>('LastingStorage', 1, {
    upgrade: (fresh) => void fresh.createObjectStore('entries'),
    terminated,
  }),
);

/** What this page has written is newer than what an earlier one left. */
const written = new Set<string>();

async function keep(key: string, value: string): Promise<void> {
  written.add(key);
  try {
    const change = (await openEntries()).transaction('entries', 'readwrite');
    void change.store.put(value, key);
    // Said at once: a page that is being left lives too short for the engine to see that nothing follows.
    change.commit();
    await change.done;
  } catch (failure) {
    log.warn('[lastingStorage]', failure);
  }
}

async function restore(): Promise<void> {
  try {
    const { store } = (await openEntries()).transaction('entries');
    const [keys, values] = await Promise.all([store.getAllKeys(), store.getAll()]);
    for (const [place, key] of keys.entries()) {
      if (written.has(key)) continue;
      if (values[place]) localStorage.setItem(key, values[place]);
      else localStorage.removeItem(key);
    }
  } catch (failure) {
    log.warn('[lastingStorage]', failure);
  }
}

let restoring: Promise<void> | undefined;

/**
 * The browser's simple storage answers at once, but comes to the disk minutes later: a killed application would have lost
 * the newest. What a person has written goes through here, and is there again once `restored` resolves.
 */
export const lastingStorage = {
  getItem: (key: string): string | null => localStorage.getItem(key),
  setItem(key: string, value: string): void {
    void keep(key, value);
    localStorage.setItem(key, value);
  },
  removeItem(key: string): void {
    if (localStorage.getItem(key) === null) return;
    void keep(key, '');
    localStorage.removeItem(key);
  },
  restored(): Promise<void> {
    restoring ??= restore();
    return restoring;
  },
};
