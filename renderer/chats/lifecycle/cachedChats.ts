import { addMessages, unloadMessages } from '../../conversation/store/messageUpdates';
import type { CachedChat, CachedPerson } from '../../foundation/database/messengerDb';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { addUsers } from '../../people/addUpdatePeopleData';
import type { Chat, Message, Person } from '../../server/chatAdapters/records';
import { uniqueList } from '../store/chatIdLists';
import { loadChatsSnapshot } from '../store/chatsSnapshot';
import { createChatRecord } from '../store/createChatRecord';
import { addChats, addPinnedList, updateChat } from './chatUpdates';

/** Shows the chats that the app saved before it was last closed, until the server responds. */
export const showStoredChats = (): AppThunk => (dispatch, getState) => {
  if (getState().chats.byId.size > 0) return;
  try {
    dispatch(addChats(loadChatsSnapshot()));
    dispatch(addPinnedList(uniqueList(JSON.parse(localStorage.getItem('pinnedChatIds') ?? '[]'))));
  } catch (failure) {
    log.error('[ChatPanel/cacheSync] the stored chats', failure);
  }
};

interface CachedHistory {
  messages?: readonly CachedChat[];
  peopleData?: readonly CachedPerson[];
}

/**
 * Adds the messages and people cached on this device. The chats stay marked as dirty, so each chat is loaded from the
 * server when it is opened.
 */
export const loadCacheData =
  ({ messages: cached, peopleData = [] }: CachedHistory): AppThunk =>
  (dispatch, getState) => {
    const { auth, chats, messages: loaded, peopleData: known } = getState();
    if (!cached || !auth.isLoggedIn) return;
    log.debug('[ChatPanel/cacheSync] Received loadCacheData', { chats: cached.length, people: peopleData.length });
    const histories: Record<string, Partial<Chat>> = {};
    const messages: Record<string, Message> = {};
    for (const { id, isGroupChat, teamId, userId, messages: all } of cached) {
      const chat = chats.byId.get(id);
      // Unsent messages are left out, because `restoreUnsent` restores them.
      const kept = all.filter((message) => !message.id.startsWith('pending_'));
      if (kept.length === 0 || chat?.isDirty === false) continue;
      // A message that is already loaded is newer than its cached copy, so only missing messages are added.
      for (const message of kept)
        if (!loaded.byId.has(message.id)) messages[message.id] = message as unknown as Message;
      const messageIds = uniqueList([...kept.map((message) => message.id), ...(chat?.messageIds ?? [])]);
      const owner = (isGroupChat ? teamId : userId) as number;
      const record = chat ?? createChatRecord(owner, { isGroupChat, teamId: teamId as number });
      histories[id] = { ...record, messageIds, messageIdInView: messageIds.at(-1) };
    }
    dispatch(addMessages(messages));
    dispatch(addChats(histories));
    const people = peopleData.filter(({ id }) => !known.peopleById.has(id));
    dispatch(addUsers(Object.fromEntries(people.map(({ id, data }) => [id, data as unknown as Person]))));
  };

/** Unloads the messages of a chat, for example because its cached history was deleted. The open chat is kept. */
export const deleteChatAndMessageFromStore =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { chats, navigation } = getState();
    const chat = chats.byId.get(chatId);
    if (!chat) return;
    if (navigation.selectedChatId === chatId) {
      log.info('[chats Actions]: SELECTED AND DELETED SAME ID');
      return;
    }
    // Unsent messages are kept, because the server has no copy of them.
    const unsent = chat.messageIds.filter((key) => key.startsWith('pending_'));
    dispatch(updateChat({ id: chatId, isDirty: true, messageIds: unsent, messageIdInView: null }));
    dispatch(unloadMessages(chat.messageIds.filter((key) => !unsent.includes(key))));
  };
