import { type DBSchema, type IDBPDatabase, wrap } from 'idb';

/** A part of the page's storage with files of its own, which go when it is deleted. */
interface StorageBuckets {
  keys(): Promise<string[]>;
  open(name: string): Promise<{ indexedDB: IDBFactory }>;
  delete(name: string): Promise<void>;
}

/** Where there are none, all databases lie together. */
const buckets = () => (globalThis.navigator as { storageBuckets?: StorageBuckets } | undefined)?.storageBuckets;

/** Once a bucket is garbage to the engine, its databases answer nothing any more: this holds on to them. */
const inUse = new Map<string, { indexedDB: IDBFactory }>();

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
  inUse.set(bucket, place);
  const request = place.indexedDB.open(name, version);
  request.addEventListener('upgradeneeded', () => upgrade(request.result));
  if (onBlocked) request.addEventListener('blocked', onBlocked);
  await wrap(request);
  if (onClosed) request.result.addEventListener('close', onClosed);
  return wrap(request.result) as unknown as IDBPDatabase<Schema>;
}

/** Takes an emptied database off the disk. One that still holds something is left as it is. */
export async function eraseWhenEmpty<Schema extends DBSchema>(bucket: string, db: IDBPDatabase<Schema>): Promise<void> {
  const storage = buckets();
  const reading = db.transaction([...db.objectStoreNames]);
  const counts = await Promise.all([...db.objectStoreNames].map((store) => reading.objectStore(store).count()));
  await reading.done;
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
