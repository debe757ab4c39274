import { type DBSchema, openDB } from 'idb';
import { changeKeptMessages, type KeptChange } from './changeKeptMessages';
import type { CachedChat, MessengerDb } from './messengerDb';
import { reopening } from './reopening';

interface ChangesSchema extends DBSchema {
  changes: { key: number; value: KeptChange & { chatId: string }; indexes: { chatId: string } };
}

/**
 * Holds the latest changes of kept chats until their records are written anew. A database of its own: earlier versions of
 * the client open the other one too, and know its stores.
 */
const changesDb = reopening((terminated) =>
  openDB<ChangesSchema>('ZedavHistoryChanges', 1, {
    upgrade: (db) => void db.createObjectStore('changes', { autoIncrement: true }).createIndex('chatId', 'chatId'),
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

/** A chat's record with all that has changed since it was written. */
export async function readKeptChat(db: MessengerDb, chatId: string): Promise<CachedChat | undefined> {
  const chat = await db.get('chatHistoryStore', chatId);
  if (!Array.isArray(chat?.messages)) return undefined;
  const changes = await (await changesDb()).getAllFromIndex('changes', 'chatId', chatId);
  return { ...chat, messages: changes.reduce(changeKeptMessages, chat.messages) };
}
