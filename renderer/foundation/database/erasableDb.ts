import { type DBSchema, type IDBPDatabase, wrap } from 'idb';

/** A part of the page's storage with files of its own, which go when it is deleted. */
interface StorageBuckets {
  keys(): Promise<string[]>;
  open(name: string): Promise<{ indexedDB: IDBFactory }>;
  delete(name: string): Promise<void>;
}

type ErasableDb = Pick<IDBPDatabase, 'objectStoreNames' | 'count' | 'close' | 'dispatchEvent'>;

/** An engine without them keeps all databases together. */
const buckets = () => (navigator as Navigator & { storageBuckets?: StorageBuckets }).storageBuckets;

interface ErasableDbOptions {
  bucket: string;
  name: string;
  version: number;
  upgrade(db: IDBDatabase): void;
  onBlocked?(): void;
  /** Its files were taken away, or the engine gave up on them: it has to be opened anew. */
  onClosed?(): void;
}

/**
 * Opens a database that can be taken off the disk. What is only deleted from a database stays readable in its files until
 * the engine happens to tidy them, which may be never.
 */
export async function openErasableDb<Schema extends DBSchema>(
  options: ErasableDbOptions,
): Promise<IDBPDatabase<Schema>> {
  const { bucket, name, version, upgrade, onBlocked, onClosed } = options;
  const place = (await buckets()?.open(bucket)) ?? globalThis;
  const request = place.indexedDB.open(name, version);
  request.addEventListener('upgradeneeded', () => upgrade(request.result));
  if (onBlocked) request.addEventListener('blocked', onBlocked);
  await wrap(request);
  if (onClosed) request.result.addEventListener('close', onClosed);
  return wrap(request.result) as unknown as IDBPDatabase<Schema>;
}

/** Takes an emptied database off the disk. One that still holds something is left as it is. */
export async function eraseWhenEmpty(bucket: string, db: ErasableDb): Promise<void> {
  const storage = buckets();
  const counts = await Promise.all([...db.objectStoreNames].map((store) => db.count(store)));
  if (!storage || counts.some((count) => count > 0)) return;
  db.close();
  try {
    await storage.delete(bucket);
  } finally {
    // The engine says so to other connections alone.
    db.dispatchEvent(new Event('close'));
  }
}

export const listBuckets = async (): Promise<string[]> => (await buckets()?.keys()) ?? [];
