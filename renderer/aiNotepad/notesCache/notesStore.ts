import { type MessengerDb, openMessengerDb } from '../../foundation/database/messengerDb';
import { reopening } from '../../foundation/database/reopening';
import { log } from '../../foundation/log/log';
import type { KeyRange } from './noteKeys';

type RowStore = 'notesCacheStore' | 'notesMetaStore';
export interface Row {
  key: string;
  [field: string]: unknown;
}

const openNotes = reopening(
  (terminated) =>
    new Promise<MessengerDb | null>((resolve, reject) => {
      const onBlocked = () => {
        log.warn('[notesCache/open]', 'upgrade blocked by another connection');
        resolve(null);
      };
      openMessengerDb(onBlocked, terminated).then(resolve, reject);
    }),
);

/**
 * Returns the page's connection to the database with notes and unsent changes. Null if the database can't be opened.
 */
export async function open(): Promise<MessengerDb | null> {
  try {
    return await openNotes();
  } catch (failure) {
    log.error('[notesCache/open]', (failure as Error)?.message ?? 'open failed');
    return null;
  }
}

/** Runs a database operation. Returns `otherwise` if that fails, because the app can also work without the database. */
export async function attempt<Result>(
  name: string,
  otherwise: Result,
  step: (db: MessengerDb) => Promise<Result>,
): Promise<Result> {
  const db = await open();
  if (!db) return otherwise;
  try {
    return await step(db);
  } catch (failure) {
    log.warn(`[${name}]`, (failure as Error)?.message ?? 'transaction failed');
    return otherwise;
  }
}

const rangeOf = ({ lower, upper }: KeyRange) => IDBKeyRange.bound(lower, upper, false, true);

/** Writes all rows or none. Returns true on success. */
export async function putAll(store: RowStore, rows: readonly Row[]): Promise<boolean> {
  if (rows.length === 0) return true;
  return attempt('notesCache/putAll', false, async (db) => {
    const change = db.transaction(store, 'readwrite');
    const written = rows.map((row) => change.store.put(row));
    // Commits the transaction at once. Otherwise, its changes could be lost if the page is being closed.
    change.commit();
    await Promise.all([...written, change.done]);
    return true;
  });
}

export const getRange = (store: RowStore, range: KeyRange): Promise<Row[]> =>
  attempt<Row[]>('getRange', [], (db) => db.getAll(store, rangeOf(range)));

export const getOne = (store: RowStore, key: string): Promise<Row | undefined> =>
  attempt<Row | undefined>('getOne', undefined, (db) => db.get(store, key));

export async function deleteKeys(store: RowStore, keys: readonly string[]): Promise<boolean> {
  if (keys.length === 0) return true;
  return attempt('notesCache/deleteKeys', false, async (db) => {
    const change = db.transaction(store, 'readwrite');
    await Promise.all([...keys.map((key) => change.store.delete(key)), change.done]);
    return true;
  });
}

export const deleteRange = (store: RowStore, range: KeyRange): Promise<boolean> =>
  attempt('notesCache/deleteRange', false, async (db) => {
    await db.delete(store, rangeOf(range));
    return true;
  });
