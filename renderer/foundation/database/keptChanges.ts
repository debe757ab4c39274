import { type DBSchema, deleteDB, openDB } from 'idb';
import { changeKeptMessages, type KeptChange } from './changeKeptMessages';
import type { CachedChat, MessengerDb } from './messengerDb';
import { reopening } from './reopening';

const NAME = 'ZedavHistoryChanges';

interface ChangesSchema extends DBSchema {
  changes: { key: number; value: KeptChange & { chatId: string }; indexes: { chatId: string } };
}

/**
 * Holds changes to cached chats until the whole record of the chat is written again. The changes have a separate
 * database, because the version and the stores of the main database are fixed.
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

export async function keepChange(chatId: string, change: KeptChange): Promise<void> {
  await (await changesDb()).add('changes', { ...change, chatId });
}

/** Deletes the changes of one chat. Without an ID, deletes those of all chats. */
export async function forgetChanges(chatId?: string): Promise<void> {
  const db = await changesDb();
  if (chatId === undefined) return db.clear('changes');
  for (const key of await db.getAllKeysFromIndex('changes', 'chatId', chatId)) await db.delete('changes', key);
}

/**
 * Removes deleted data from the disk. Chromium keeps such data in its files until it compacts them, which happens when
 * a database is deleted. Three databases must be deleted for this: the first deletion adds the newest changes to the
 * files, the second compacts the files, and the third removes the old files. The second database must be older than the
 * deleted data. Otherwise, a part of a large cache would stay on the disk. So the second one is the database of
 * `changesDb`, which contains no unsent text.
 */
export async function tidyStorage(): Promise<void> {
  const [first, last] = ['TidyFirst', 'TidyLast'];
  for (const name of [first, last]) (await openDB(name)).close();
  for (const name of [first, NAME, last]) await deleteDB(name);
}

/** Returns a cached chat with all changes since its record was written. Undefined when the chat isn't cached. */
export async function readKeptChat(db: MessengerDb, chatId: string): Promise<CachedChat | undefined> {
  const chat = await db.get('chatHistoryStore', chatId);
  if (!Array.isArray(chat?.messages)) return undefined;
  const changes = await (await changesDb()).getAllFromIndex('changes', 'chatId', chatId);
  return { ...chat, messages: changes.reduce(changeKeptMessages, chat.messages) };
}
