import { iDBConnection } from './iDBConnection';
import { forgetChanges } from './keptChanges';

/** Empties the caches of chats, people and pictures, whether their worker still lives or not. */
export async function clearChatCaches(): Promise<void> {
  const db = await iDBConnection();
  const stores = ['chatHistoryStore', 'imageCacheStore', 'peopleCacheStore'] as const;
  await Promise.all([...stores.map((store) => db.clear(store)), forgetChanges()]);
}
