import { type DBSchema, deleteDB, openDB } from 'idb';
import { type CacheChange, changeCachedMessages } from './changeCachedMessages';
import type { CachedChat, MessengerDb } from './messengerDb';
import { reopening } from './reopening';

const NAME = 'ZedavHistoryChanges';

interface ChangesSchema extends DBSchema {
  changes: { key: number; value: CacheChange & { chatId: string }; indexes: { chatId: string } };
}

/**
 * Stores changes to cached chats, because writing a whole chat again for each change would be slow. They have their own
 * database: a new store in the main one would need a new version, which older versions of the app couldn't open.
 */
const changesDb = reopening((terminated) =>
  openDB<ChangesSchema>(NAME, 1, {
    upgrade: (db) => void db.createObjectStore('changes', { autoIncrement: true }).createIndex('chatId', 'chatId'),
    // Closes the connection, so that `tidyStorage` can delete the database.
    blocking(_version, _next, { target }) {
      (target as IDBDatabase).close();
      terminated();
    },
    terminated,
  }),
);

export async function saveCacheChange(chatId: string, change: CacheChange): Promise<void> {
  await (await changesDb()).add('changes', { ...change, chatId });
}

/** Deletes the stored changes of one chat, or of all chats if `chatId` is missing. */
export async function deleteCacheChanges(chatId?: string): Promise<void> {
  const db = await changesDb();
  if (chatId === undefined) return db.clear('changes');
  for (const key of await db.getAllKeysFromIndex('changes', 'chatId', chatId)) await db.delete('changes', key);
}

/**
 * Removes deleted data from the disk. Chromium does this only when three databases are deleted, the second of which
 * must be older than the data. The database of `changesDb` is used for that, because it contains only cached data.
 */
export async function tidyStorage(): Promise<void> {
  const [first, last] = ['TidyFirst', 'TidyLast'];
  for (const name of [first, last]) (await openDB(name)).close();
  for (const name of [first, NAME]) await deleteDB(name);
  // Creates the database again before the last deletion. Otherwise, the next sign-out could not remove what stays on
  // the disk now, such as drafts.
  await changesDb();
  await deleteDB(last);
}

/**
 * Returns a cached chat, including the changes that are stored in `changesDb`. Undefined when the chat isn't cached.
 */
export async function loadCachedChat(db: MessengerDb, chatId: string): Promise<CachedChat | undefined> {
  const chat = await db.get('chatHistoryStore', chatId);
  if (!Array.isArray(chat?.messages)) return undefined;
  const changes = await (await changesDb()).getAllFromIndex('changes', 'chatId', chatId);
  return { ...chat, messages: changes.reduce(changeCachedMessages, chat.messages) };
}
