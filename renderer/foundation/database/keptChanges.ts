import { type DBSchema, deleteDB, openDB } from 'idb';
import { changeKeptMessages, type KeptChange } from './changeKeptMessages';
import type { CachedChat, MessengerDb } from './messengerDb';
import { reopening } from './reopening';

const NAME = 'ZedavHistoryChanges';

interface ChangesSchema extends DBSchema {
  changes: { key: number; value: KeptChange & { chatId: string }; indexes: { chatId: string } };
}

/**
 * Holds the latest changes of kept chats until their records are written anew. A database of its own, as the version and the
 * stores of the other one are fixed.
 */
const changesDb = reopening((terminated) =>
  openDB<ChangesSchema>(NAME, 1, {
    upgrade: (db) => void db.createObjectStore('changes', { autoIncrement: true }).createIndex('chatId', 'chatId'),
    // `tidyStorage` deletes it.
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

/** Without an id, those of all chats. */
export async function forgetChanges(chatId?: string): Promise<void> {
  const db = await changesDb();
  if (chatId === undefined) return db.clear('changes');
  for (const key of await db.getAllKeysFromIndex('changes', 'chatId', chatId)) await db.delete('changes', key);
}

/**
 * What was cleared stays in Chromium's files until it tidies them, which it does when a database is deleted: the first
 * deletion brings the newest into order, the second drops what was cleared since there is a database of changes, and the third
 * takes away the files that held it.
 */
export async function tidyStorage(): Promise<void> {
  const [first, last] = ['TidyFirst', 'TidyLast'];
  for (const name of [first, last]) (await openDB(name)).close();
  for (const name of [first, NAME, last]) await deleteDB(name);
}

/** A chat's record with all that has changed since it was written. */
export async function readKeptChat(db: MessengerDb, chatId: string): Promise<CachedChat | undefined> {
  const chat = await db.get('chatHistoryStore', chatId);
  if (!Array.isArray(chat?.messages)) return undefined;
  const changes = await (await changesDb()).getAllFromIndex('changes', 'chatId', chatId);
  return { ...chat, messages: changes.reduce(changeKeptMessages, chat.messages) };
}
