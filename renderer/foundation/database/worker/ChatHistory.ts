/*
 * Keeps the chat history cache in the worker and answers the page's requests for it.
 * `handleChatHistoryMessage` sends each message either to `changeHistory` or to a function in
 * `handlers`, and results go back through `toPage`. A chat is its record in `chatHistoryStore`
 * plus the changes stored separately since, so reads go through `loadCachedChat`, and whoever
 * replaces or deletes a record must delete its stored changes too.
 */
import { deleteCacheChanges, loadCachedChat, saveCacheChange } from '../cacheChanges';
import { type CacheChange, changeCachedMessages, isCacheChange } from '../changeCachedMessages';
import { MAX_CACHE_HISTORY_COUNT, historyMessageTypes as types } from '../historyMessageTypes';
import type { CachedChat, MessengerDb } from '../messengerDb';
import { workerDb } from './workerDb';
import { toPage, workerLog } from './workerLog';

/** Number of messages per chat that the worker sends when the page starts. They are enough to fill the window. */
const NEWEST_MESSAGES = 20;

interface SetData extends CachedChat {
  peopleData: Record<string, Record<string, unknown>>;
}

/**
 * A chat can have one separately stored change per this many messages before the whole chat is written again, because
 * writing a long chat is slow. For example, 10 changes for a chat with 500 messages.
 */
const MESSAGES_A_CHANGE = 50;

/** Keyed by chat ID. Number of changes that can still be stored separately before the whole chat is written again. */
const changesLeft = new Map<string, number>();

/**
 * A person stays cached as long as another cached chat refers to them, and is deleted with the
 * last one.
 */
async function removeConvFromConvList(db: MessengerDb, chatId: string): Promise<void> {
  for (const person of await db.getAll('peopleCacheStore')) {
    if (!person.convList.includes(chatId)) continue;
    const convList = person.convList.filter((id) => id !== chatId);
    if (convList.length > 0) await db.put('peopleCacheStore', { ...person, convList });
    else await db.delete('peopleCacheStore', person.id);
    workerLog.info('[ChatHistory/removeConvFromConvList]', person.id, chatId);
  }
}

/**
 * Runs before the new chat is stored and deletes at most one. With 100 chats it does nothing, so
 * the store can reach 101; from then on, each call makes room first.
 */
async function dropOldestChat(db: MessengerDb): Promise<void> {
  if ((await db.count('chatHistoryStore')) <= MAX_CACHE_HISTORY_COUNT) return;
  const chats = await db.getAll('chatHistoryStore');
  const oldest = chats.reduce((first, chat) => (chat.date < first.date ? chat : first));
  await db.delete('chatHistoryStore', oldest.id);
  await deleteCacheChanges(oldest.id);
  await removeConvFromConvList(db, oldest.id);
  toPage({ type: types.HISTORYCHATDELETE, payload: oldest.id });
}

async function checkAndUpdatePeopleData(db: MessengerDb, chatId: string, people: SetData['peopleData']): Promise<void> {
  for (const [id, data] of Object.entries(people)) {
    const known = await db.get('peopleCacheStore', id);
    // Adds the chat only once: ['a'] becomes ['a', 'b'] for chat 'b', and stays so when 'b' is
    // stored again.
    const convList = known?.convList.includes(chatId) ? known.convList : [...(known?.convList ?? []), chatId];
    await db.put('peopleCacheStore', { id, data, convList });
  }
}

async function setDataHistory(db: MessengerDb, payload: SetData): Promise<void> {
  await dropOldestChat(db);
  const { id, messages, isGroupChat, teamId, userId, peopleData } = payload;
  await checkAndUpdatePeopleData(db, id, peopleData ?? {});
  // The stored changes belong to the old record. If they stayed, they would be applied to the new
  // messages as well.
  await deleteCacheChanges(id);
  // `dropOldestChat` goes by this date. `changeHistory` leaves it alone, so a changed chat doesn't
  // count as newer.
  await db.put('chatHistoryStore', { id, messages, isGroupChat, teamId, userId, date: Date.now() });
}

async function changeHistory(db: MessengerDb, id: string, change: CacheChange): Promise<void> {
  const isKept = (await db.getKey('chatHistoryStore', id)) !== undefined;
  // No count is known after the worker starts, so the first change to a chat rewrites its record
  // and sets the count. With 120 messages that is 2: the next two changes are stored separately,
  // and the third rewrites the record again. Below 50 messages, each change does.
  const left = changesLeft.get(id) ?? 0;
  if (isKept && left > 0) {
    changesLeft.set(id, left - 1);
    return saveCacheChange(id, change);
  }
  const chat = await loadCachedChat(db, id);
  if (!chat) return workerLog.info('[ChatHistory/changeHistory]', 'NOTHING CACHED FOR', id);
  const messages = changeCachedMessages(chat.messages, change);
  await db.put('chatHistoryStore', { ...chat, messages });
  await deleteCacheChanges(id);
  changesLeft.set(id, Math.floor(messages.length / MESSAGES_A_CHANGE));
}

/**
 * Sends no answer when the chat isn't cached.
 */
async function getDataHistory(db: MessengerDb, { id }: { id: string }): Promise<void> {
  const chat = await loadCachedChat(db, id);
  if (chat) toPage({ type: types.HISTORYDATA, payload: { id, messages: chat.messages } });
}

async function loadAllCachedChats(db: MessengerDb): Promise<CachedChat[]> {
  const ids = await db.getAllKeys('chatHistoryStore');
  return (await Promise.all(ids.map((id) => loadCachedChat(db, id)))).filter((chat) => chat !== undefined);
}

async function getAllDataHistory(db: MessengerDb): Promise<void> {
  // Each read catches its own failure, so the page still gets the other half, with undefined for
  // the part that failed.
  const orNothing = (tag: string) => (failure: unknown) => {
    workerLog.error(tag, failure);
    return undefined;
  };
  const [peopleData, chats] = await Promise.all([
    db.getAll('peopleCacheStore').catch(orNothing('[ChatHistory/getAllDataPeople]')),
    loadAllCachedChats(db).catch(orNothing('[ChatHistory/getAllDataHistory]')),
  ]);
  // The newest messages are at the end of the list, hence the negative start.
  const messages = chats?.map((chat) => ({ ...chat, messages: chat.messages.slice(-NEWEST_MESSAGES) }));
  toPage({ type: types.HISTORYALLDATA, payload: { peopleData, messages } });
}

async function deleteDatabase(db: MessengerDb): Promise<void> {
  for (const store of ['chatHistoryStore', 'imageCacheStore', 'peopleCacheStore'] as const) await db.clear(store);
  await deleteCacheChanges();
}

// biome-ignore lint/suspicious/noExplicitAny: each message brings the payload of its own type
const handlers: Record<string, (db: MessengerDb, payload: any) => Promise<void>> = {
  [types.HISTORY_GET_DATA]: getDataHistory,
  [types.HISTORY_GET_DATA_ALL]: getAllDataHistory,
  [types.HISTORY_SET_DATA]: setDataHistory,
  [types.HISTORY_DELETE_DB]: deleteDatabase,
};

/**
 * Logs failures instead of passing them on to the caller. For an unknown type, the optional call
 * also skips its arguments, so the database isn't even opened.
 */
export async function handleChatHistoryMessage({ type, payload }: { type: string; payload?: unknown }): Promise<void> {
  const handler = handlers[type];
  try {
    if (isCacheChange(type)) await changeHistory(await workerDb(), (payload as { id: string }).id, { type, payload });
    else await handler?.(await workerDb(), payload);
  } catch (failure) {
    workerLog.error(`[ChatHistory/${handler?.name ?? type}]`, failure);
  }
}
