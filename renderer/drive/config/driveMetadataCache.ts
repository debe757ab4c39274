import { type DBSchema, type IDBPDatabase, openDB } from 'idb';
import { DAY_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { sessionNumber } from '../../foundation/session/sessionLife';
import { type DriveItemPage, driveItemPageSchema } from '../../server/apiSchemas/drive';

const MAX_AGE_MS = DAY_MS;
const PAGE_LIMIT = 100;

interface CachedPage {
  /** The time when the first page of a listing was cached, in milliseconds since 1970. */
  at?: number;
  page: unknown;
}

interface MetadataSchema extends DBSchema {
  pages: { key: string; value: CachedPage };
}

/** Opens the database for a single operation. A connection that stays open would block the deletion of the database. */
async function withDatabase<Result>(work: (db: IDBPDatabase<MetadataSchema>) => Promise<Result>): Promise<Result> {
  const db = await openDB<MetadataSchema>('DadiziDriveMetadata', 1, {
    upgrade: (fresh) => void fresh.createObjectStore('pages'),
  });
  try {
    return await work(db);
  } finally {
    db.close();
  }
}

const keyOf = (account: string, locationKey: string) => `${account}\n${locationKey}`;

/** Removes the file URLs. They expire, and everybody who has such a URL can open the file. */
const withoutAddresses = (page: DriveItemPage): DriveItemPage => ({
  ...page,
  items: page.items.map(({ url: _url, ...item }) => item),
});

/** Returns the first page of a listing if it was cached within the last day. It is shown until the server responds. */
export function readCachedDrivePage(account: string, locationKey: string): Promise<DriveItemPage | null> {
  return withDatabase(async (db) => {
    const kept = await db.get('pages', keyOf(account, locationKey));
    const isFresh = isWithin(MAX_AGE_MS, Number(kept?.at));
    const page = isFresh ? driveItemPageSchema.safeParse(kept?.page).data : undefined;
    return page ? withoutAddresses(page) : null;
  });
}

export async function writeCachedDrivePage(account: string, locationKey: string, page: DriveItemPage): Promise<void> {
  const kept = { at: Date.now(), page: withoutAddresses(driveItemPageSchema.parse(page)) };
  const session = sessionNumber();
  await withDatabase(async (db) => {
    // A sign-out empties the cache. A write that finishes later must not fill it again.
    if (sessionNumber() !== session) return;
    const { store, done } = db.transaction('pages', 'readwrite');
    await store.put(kept, keyOf(account, locationKey));
    if ((await store.count()) > PAGE_LIMIT) {
      const [keys, pages] = await Promise.all([store.getAllKeys(), store.getAll()]);
      const oldestFirst = keys
        .map((key, index) => ({ key, at: pages[index]?.at ?? 0 }))
        .toSorted((one, other) => one.at - other.at);
      await Promise.all(oldestFirst.slice(0, -PAGE_LIMIT).map(({ key }) => store.delete(key)));
    }
    await done;
  });
}

export const removeCachedDrivePage = (account: string, locationKey: string): Promise<void> =>
  withDatabase((db) => db.delete('pages', keyOf(account, locationKey)));

export const clearDriveMetadataCache = (): Promise<void> => withDatabase((db) => db.clear('pages'));
