import { deleteCacheChanges } from './cacheChanges';
import { iDBConnection } from './iDBConnection';

/** Clears the cached chats, people and images. Also works when the worker that writes these caches isn't running. */
export async function clearChatCaches(): Promise<void> {
  const db = await iDBConnection();
  const stores = ['chatHistoryStore', 'imageCacheStore', 'peopleCacheStore'] as const;
  await Promise.all([...stores.map((store) => db.clear(store)), deleteCacheChanges()]);
}
