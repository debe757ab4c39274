import { eraseWhenEmpty } from './erasableDb';
import { iDBConnection } from './iDBConnection';
import { messengerDbBucket } from './messengerDb';

async function clear(): Promise<void> {
  const db = await iDBConnection;
  const stores = ['chatHistoryStore', 'imageCacheStore', 'peopleCacheStore'] as const;
  await Promise.all(stores.map((store) => db.clear(store)));
  await eraseWhenEmpty(messengerDbBucket, db);
}

let last: Promise<void> = Promise.resolve();

/** Takes the caches of chats, people and pictures off this machine, whether their worker still lives or not. */
export function clearChatCaches(): Promise<void> {
  // A sign-out asks more than once, since the worker may have written in between.
  last = last.catch(() => {}).then(clear);
  return last;
}
