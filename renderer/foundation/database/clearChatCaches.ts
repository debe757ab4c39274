import { iDBConnection } from './iDBConnection';
import { forgetChanges } from './keptChanges';

/** Clears the caches of chats, people and images. Works without the worker. */
export async function clearChatCaches(): Promise<void> {
  const db = await iDBConnection();
  const stores = ['chatHistoryStore', 'imageCacheStore', 'peopleCacheStore'] as const;
  await Promise.all([...stores.map((store) => db.clear(store)), forgetChanges()]);
}
