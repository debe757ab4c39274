import { MAX_CACHE_HISTORY_COUNT, historyMessageTypes as types } from '../historyMessageTypes';
import type { CachedChat, CachedMessage, CachedReaction, MessengerDb } from '../messengerDb';
import { workerDb } from './workerDb';
import { toPage, workerLog } from './workerLog';

/** What the page gets of each chat at its start: enough to fill a window. */
const NEWEST_MESSAGES = 20;

interface SetData extends CachedChat {
  peopleData: Record<string, Record<string, unknown>>;
}

interface SetCacheData extends CachedChat {
  downside?: boolean;
}

interface ReactionChange {
  id: string;
  messageID: string;
  reaction: string;
  userId: string | number;
  reactionsConfig?: Array<{ key: string }>;
  reactionLimitPerUser?: unknown;
}

async function removeConvFromConvList(db: MessengerDb, chatId: string): Promise<void> {
  for (const person of await db.getAll('peopleCacheStore')) {
    if (!person.convList.includes(chatId)) continue;
    const convList = person.convList.filter((id) => id !== chatId);
    if (convList.length > 0) await db.put('peopleCacheStore', { ...person, convList });
    else await db.delete('peopleCacheStore', person.id);
    workerLog.info('[ChatHistory/removeConvFromConvList]', person.id, chatId);
  }
}

async function dropOldestChat(db: MessengerDb): Promise<void> {
  if ((await db.count('chatHistoryStore')) <= MAX_CACHE_HISTORY_COUNT) return;
  const chats = await db.getAll('chatHistoryStore');
  const oldest = chats.reduce((first, chat) => (chat.date < first.date ? chat : first));
  await db.delete('chatHistoryStore', oldest.id);
  await removeConvFromConvList(db, oldest.id);
  toPage({ type: types.HISTORYCHATDELETE, payload: oldest.id });
}

async function checkAndUpdatePeopleData(db: MessengerDb, chatId: string, people: SetData['peopleData']): Promise<void> {
  for (const [id, data] of Object.entries(people)) {
    const known = await db.get('peopleCacheStore', id);
    const convList = known?.convList.includes(chatId) ? known.convList : [...(known?.convList ?? []), chatId];
    await db.put('peopleCacheStore', { id, data, convList });
  }
}

async function setDataHistory(db: MessengerDb, payload: SetData): Promise<void> {
  await dropOldestChat(db);
  const { id, messages, isGroupChat, teamId, userId, peopleData } = payload;
  await checkAndUpdatePeopleData(db, id, peopleData ?? {});
  await db.put('chatHistoryStore', { id, messages, isGroupChat, teamId, userId, date: Date.now() });
}

async function setCacheDataHistory(db: MessengerDb, { id, messages, downside }: SetCacheData): Promise<void> {
  const chat = await db.get('chatHistoryStore', id);
  if (!chat) return workerLog.info('[ChatHistory/setCacheDataHistory]', 'HISTORY CACHE CHAT NOT AVAILABLE');
  const joined = downside ? [...chat.messages, ...messages] : [...messages, ...chat.messages];
  await db.put('chatHistoryStore', { ...chat, messages: joined });
}

async function getDataHistory(db: MessengerDb, { id }: { id: string }): Promise<void> {
  const chat = await db.get('chatHistoryStore', id);
  if (chat) toPage({ type: types.HISTORYDATA, payload: { id, messages: chat.messages } });
}

async function getAllDataHistory(db: MessengerDb): Promise<void> {
  const orNothing = (tag: string) => (failure: unknown) => {
    workerLog.error(tag, failure);
    return undefined;
  };
  const [peopleData, chats] = await Promise.all([
    db.getAll('peopleCacheStore').catch(orNothing('[ChatHistory/getAllDataPeople]')),
    db.getAll('chatHistoryStore').catch(orNothing('[ChatHistory/getAllDataHistory]')),
  ]);
  const messages = chats?.map((chat) => ({ ...chat, messages: chat.messages.slice(-NEWEST_MESSAGES) }));
  toPage({ type: types.HISTORYALLDATA, payload: { peopleData, messages } });
}

async function deleteCacheDataHistory(
  db: MessengerDb,
  { id, deletedMessageIds, deletedServerId }: { id: string; deletedMessageIds: string[]; deletedServerId?: number },
): Promise<void> {
  const chat = await db.get('chatHistoryStore', id);
  if (!Array.isArray(chat?.messages)) {
    return workerLog.info('[ChatHistory/deleteCacheDataHistory]', 'NOTHING CACHED FOR', id);
  }
  const isDeleted = ({ id: key, serverId }: CachedMessage) =>
    deletedMessageIds.includes(key) || (deletedServerId !== undefined && serverId === deletedServerId);
  const messages = chat.messages.filter((message) => !isDeleted(message));
  if (messages.length < chat.messages.length) await db.put('chatHistoryStore', { ...chat, messages });
}

async function changeMessage(
  db: MessengerDb,
  chatId: string,
  messageId: string,
  change: (message: CachedMessage) => CachedMessage,
): Promise<void> {
  const chat = await db.get('chatHistoryStore', chatId);
  if (!Array.isArray(chat?.messages) || !chat.messages.some(({ id }) => id === messageId)) return;
  const messages = chat.messages.map((message) => (message.id === messageId ? change(message) : message));
  await db.put('chatHistoryStore', { ...chat, messages });
}

const updateMessageID = (db: MessengerDb, change: { id: string; oldMessageId: string; newMessageId: string }) =>
  changeMessage(db, change.id, change.oldMessageId, (message) => ({ ...message, id: change.newMessageId }));

const updateMessage = (db: MessengerDb, change: { id: string; messageID: string; message: Partial<CachedMessage> }) =>
  changeMessage(db, change.id, change.messageID, (message) => ({ ...message, ...change.message }));

const without = (reaction: CachedReaction, person: number): CachedReaction => ({
  ...reaction,
  user_ids: reaction.user_ids.filter((id) => Number(id) !== person),
});

const isUsed = (reaction: CachedReaction) => reaction.user_ids.length > 0;

function withReaction(reactions: CachedReaction[], change: ReactionChange): CachedReaction[] {
  const person = Number(change.userId);
  const at = reactions.findIndex(({ key }) => key === change.reaction);
  const configured = change.reactionsConfig?.findIndex(({ key }) => key === change.reaction) ?? -1;
  const given = { key: change.reaction, user_ids: [...(reactions[at]?.user_ids ?? []), person] };
  const next =
    at >= 0 ? reactions.with(at, given) : reactions.toSpliced(configured < 0 ? reactions.length : configured, 0, given);
  if (!change.reactionLimitPerUser) return next;
  return next.map((reaction) => (reaction === given ? given : without(reaction, person))).filter(isUsed);
}

const updateMessageAddReaction = (db: MessengerDb, change: ReactionChange) =>
  changeMessage(db, change.id, change.messageID, (message) =>
    message.reactions ? { ...message, reactions: withReaction(message.reactions, change) } : message,
  );

const updateMessageDeleteReaction = (db: MessengerDb, change: ReactionChange) =>
  changeMessage(db, change.id, change.messageID, (message) => ({
    ...message,
    reactions: message.reactions
      ?.map((reaction) => (reaction.key === change.reaction ? without(reaction, Number(change.userId)) : reaction))
      .filter(isUsed),
  }));

async function deleteDatabase(db: MessengerDb): Promise<void> {
  for (const store of ['chatHistoryStore', 'imageCacheStore', 'peopleCacheStore'] as const) await db.clear(store);
}

// biome-ignore lint/suspicious/noExplicitAny: each message brings the payload of its own type
const handlers: Record<string, (db: MessengerDb, payload: any) => Promise<void>> = {
  [types.HISTORY_GET_DATA]: getDataHistory,
  [types.HISTORY_GET_DATA_ALL]: getAllDataHistory,
  [types.HISTORY_SET_DATA]: setDataHistory,
  [types.HISTORY_SET_CACHEDATA]: setCacheDataHistory,
  [types.HISTORY_SET_DELETECACHEDATA]: deleteCacheDataHistory,
  [types.HISTORY_SET_UPDATEMESSAGEID]: updateMessageID,
  [types.HISTORY_SET_UPDATEMESSAGE]: updateMessage,
  [types.HISTORY_SET_UPDATEMESSAGEADDREACTION]: updateMessageAddReaction,
  [types.HISTORY_SET_UPDATEMESSAGEDELETEREACTION]: updateMessageDeleteReaction,
  [types.HISTORY_DELETE_DB]: deleteDatabase,
};

export async function handleChatHistoryMessage({ type, payload }: { type: string; payload?: unknown }): Promise<void> {
  const handler = handlers[type];
  if (!handler) return;
  try {
    await handler(await workerDb(), payload);
  } catch (failure) {
    workerLog.error(`[ChatHistory/${handler.name}]`, failure);
  }
}
