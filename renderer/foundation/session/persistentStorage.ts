import { type DBSchema, openDB } from 'idb';
import { reopening } from '../database/reopening';
import { log } from '../log/log';

interface LastingSchema extends DBSchema {
  /** Keyed by the name of the localStorage entry. The value is empty if the entry was removed. */
  entries: { key: string; value: string };
}

const openEntries = reopening((terminated) =>
  openDB<LastingSchema>('LastingStorage', 1, {
    upgrade: (fresh) => void fresh.createObjectStore('entries'),
    terminated,
  }),
);

/**
 * Keys that were written since the page was loaded. The database may contain older values for them, which are not
 * restored.
 */
const written = new Set<string>();

async function keep(key: string, value: string): Promise<void> {
  written.add(key);
  try {
    const change = (await openEntries()).transaction('entries', 'readwrite');
    void change.store.put(value, key);
    // Commits explicitly, because a page that is being closed may end before the browser commits by itself.
    change.commit();
    await change.done;
  } catch (failure) {
    log.warn('[persistentStorage]', failure);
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
    log.warn('[persistentStorage]', failure);
  }
}

let restoring: Promise<void> | undefined;

/**
 * Works like localStorage, but also writes the values to a database. The browser saves localStorage to the disk only
 * after minutes, so a killed app would lose the latest texts. After a restart, they are available when `restored`
 * resolves.
 */
export const persistentStorage = {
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
