import { KV } from '../KV';
import { log } from '../log/log';
import type { AppThunk, RootState } from '../store/store';
import { toChatId, toMessageId } from '../utils/chatIds';
import { historyMessageTypes as types } from './historyMessageTypes';

type Id = string | number;

/** A message, or only its changed fields. */
interface CachedMessageFields {
  id: string;
  userId?: number | null;
}

/** Posts a change to the worker that caches the chat history. Does nothing without a worker. */
function post(name: string, type: string, toPayload: (state: RootState) => object | null | undefined): AppThunk {
  return (_dispatch, getState) => {
    try {
      const { chatHistoryWorker } = KV;
      const payload = chatHistoryWorker ? toPayload(getState()) : null;
      if (payload) chatHistoryWorker?.postMessage({ type, payload });
    } catch (failure) {
      log.error(`[message actions] : ${name}`, failure);
    }
  };
}

function ownerOf({ chats }: RootState, chatId: string) {
  const chat = chats.byId.get(chatId);
  return { id: chatId, isGroupChat: chat?.isGroupChat, teamId: chat?.teamId, userId: chat?.userId };
}

const chatIdOfRoom = ({ chats }: RootState, roomId: Id) => chats.chatIdsByRoom.get(roomId)?.at(-1);

/** Replaces the cached messages of a chat with the latest ones, and caches their authors. */
export const updateChatHistoryIndexDb = (chatId: string, messages: readonly CachedMessageFields[]) =>
  post('updateChatHistoryIndexDb', types.HISTORY_SET_DATA, (state) => {
    const peopleData: Record<string, unknown> = {};
    for (const { userId } of messages) {
      const person = state.peopleData.peopleById.get(userId);
      if (person) peopleData[String(userId)] = person;
    }
    return { ...ownerOf(state, chatId), messages, peopleData, date: Date.now() };
  });

/** Adds messages at the end of a cached chat if `downside` is true, otherwise at the beginning. */
export const updateChatHistoryCahceIndexDb = (
  chatId: string,
  messages: readonly CachedMessageFields[],
  downside?: boolean,
) =>
  post('updateChatHistoryCahceIndexDb', types.HISTORY_SET_CACHEDATA, (state) => ({
    ...ownerOf(state, chatId),
    messages,
    downside: downside === true,
  }));

export const updateMessageIdIndexDB = (oldMessageId: string, newMessageId: string, chatId: string) =>
  post('updateMessageIndexDB', types.HISTORY_SET_UPDATEMESSAGEID, () => ({ id: chatId, oldMessageId, newMessageId }));

export const updateMessageIndexDB = (change: CachedMessageFields) =>
  post('updateMessageIndexDB', types.HISTORY_SET_UPDATEMESSAGE, ({ messages }) => {
    const message = messages.byId.get(change.id);
    return message && { id: message.chatId, messageID: change.id, message: { ...message, ...change } };
  });

export const deleteMessagesIndexDB = (to: Id, deletedMessageIds: readonly string[], chatType?: string | null) =>
  post('deleteMessagesIndexDB', types.HISTORY_SET_DELETECACHEDATA, () =>
    chatType ? { id: toChatId(to, chatType === 'groupchat'), deletedMessageIds } : null,
  );

/** Deletes a cached message that the page hasn't loaded. Only its server ID is known. */
export const deleteUnloadedMessageIndexDB = (roomId: Id, deletedServerId: number) =>
  post('deleteMessagesIndexDB', types.HISTORY_SET_DELETECACHEDATA, (state) => {
    const id = chatIdOfRoom(state, roomId);
    return id ? { id, deletedMessageIds: [], deletedServerId } : null;
  });

/** Marks a cached message as acknowledged. For a message that the page has loaded, `updateMessageIndexDB` does this. */
export const updateMarkAsAckMessageIndexDB = (to: Id, msgID: Id, count: number) =>
  post('updateMarkAsAckMessageIndexDB', types.HISTORY_SET_UPDATEMESSAGE, (state) => {
    const chatId = chatIdOfRoom(state, to);
    const id = toMessageId(to, msgID);
    if (!chatId || state.messages.byId.has(id)) return null;
    const message = { id, markAsAcked: true, msgAckAt: Date.now(), workflowParticipantsCount: count };
    return { id: chatId, messageID: id, message };
  });

export const updateReactionMessageIndexDB = (to: Id, messageId: Id, reaction: string, from: Id, isAdded: boolean) =>
  post(
    'updateReactionMessageIndexDB',
    isAdded ? types.HISTORY_SET_UPDATEMESSAGEADDREACTION : types.HISTORY_SET_UPDATEMESSAGEDELETEREACTION,
    (state) => {
      const chatId = chatIdOfRoom(state, to);
      const { reactionsConfig, reactionLimitPerUser } = state.auth.conf;
      const messageID = toMessageId(to, messageId);
      return chatId ? { id: chatId, messageID, reaction, userId: from, reactionsConfig, reactionLimitPerUser } : null;
    },
  );
