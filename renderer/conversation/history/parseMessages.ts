import { updateChat, updateMessageIdsToChat } from '../../chats/lifecycle/chatUpdates';
import { uniqueList } from '../../chats/store/chatIdLists';
import { findAndDeleteFailedMsgs } from '../../composer/send/findAndDeleteFailedMsgs';
import { updateChatHistoryCahceIndexDb, updateChatHistoryIndexDb } from '../../foundation/database/historyCacheWriters';
import { log } from '../../foundation/log/log';
import { messageAddress } from '../../foundation/messageText/findMessageKeyByServerId';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import type { AppThunk } from '../../foundation/store/store';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import type { Message } from '../../server/chatAdapters/records';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { handleCommonErr } from '../../server/handleCommonErr';
import { addMessages } from '../store/messageUpdates';
import { type ListOwner, legacyMessageRecord, legacyPerson } from './legacyMessageRecord';

/**
 * Milliseconds. A message on the server that is older than a failed one by more than this is another message, even if
 * both have the same text.
 */
const SAME_MESSAGE_MS = 3000;

interface MessageList extends ListOwner {
  /** Messages from the local database or in the server's older format, oldest first. */
  messages: readonly (Message | Payload)[];
  users?: readonly Payload[];
  notPeopleUpdate?: boolean;
}

const isRecord = (entry: Message | Payload): entry is Message => !('created_at' in entry);

const isFileWithoutFile = (entry: Payload) =>
  entry.message_sub_type === 'UFO' && entry.message_type === 'S' && !entry.attachment;

const refreshPerson =
  (entry: Payload): AppThunk =>
  (dispatch) => {
    const person = legacyPerson(entry);
    if (person) dispatch(addUpdatePeopleData(person));
    else log.error('[chats Actions updatePeopleData]: Nan User_id');
  };

const toRecords =
  ({ messages, notPeopleUpdate, ...owner }: MessageList): AppThunk<Message[]> =>
  (dispatch, getState) => {
    const { auth, messages: stored } = getState();
    const records = messages.flatMap((entry) => {
      // The loaded version of a message is newer than the cached one, so it stays.
      if (isRecord(entry)) return stored.byId.get(entry.id) ?? entry;
      if (isFileWithoutFile(entry)) {
        log.error('skipping attachment message due to attachment not present in it');
        return [];
      }
      if (!notPeopleUpdate) dispatch(refreshPerson(entry));
      return legacyMessageRecord(entry, owner, auth.conf.reactionsConfig);
    });
    return records.filter((message) => !stored.deleted.has(messageAddress(message)));
  };

/** Returns the unsent messages of a chat that were written after the given time. */
const pendingCopies =
  (chatId: string, after: number): AppThunk<Message[]> =>
  (_dispatch, getState) => {
    const { messages, pendingMessages } = getState();
    const { byId } = messages;
    return (pendingMessages[chatId] ?? [])
      .filter(({ createdAt }) => (createdAt ?? 0) > after)
      .map((copy) => byId.get(copy.id) ?? copy);
  };

/** Removes failed messages that the server has received after all, and returns their keys. */
const dropArrivedCopies =
  (chatId: string, records: readonly Message[]): AppThunk<string[]> =>
  (dispatch, getState) => {
    const arrived: string[] = [];
    for (const { msgObj: copy } of getState().failedMessages.failedMessagesChats[chatId] ?? []) {
      const before = ({ createdAt }: Message) => (copy.createdAt ?? 0) - (createdAt ?? 0);
      const text = desanitize(copy.message);
      // A failed message without a text is kept, because it can't be recognised among the server's messages.
      const twin = records.find(
        (record) =>
          text &&
          desanitize(record.message) === text &&
          record.userId === copy.userId &&
          // The user may have sent the same text twice. So the client UUIDs are compared too, if the server has
          // returned one.
          (!record.clientUuid || record.clientUuid === copy.clientUuid) &&
          record.isDelivered !== null &&
          before(record) < SAME_MESSAGE_MS,
      );
      if (!twin) continue;
      arrived.push(copy.id);
      log.info('failed message removed : Msg Id: diff ', copy.id, before(twin));
    }
    dispatch(findAndDeleteFailedMsgs(arrived, chatId));
    return arrived;
  };

/**
 * Shows a list of messages in a chat, together with the messages in `shownKeys`. With `replaceIds`, the list isn't
 * saved in the local database.
 */
export const parseMessages =
  (
    list: MessageList,
    isPaging = false,
    shownKeys: readonly string[] = [],
    downside = false,
    anchorKey = '',
    replaceIds = false,
  ): AppThunk =>
  (dispatch) => {
    try {
      const { chatId, users = [], messages } = list;
      for (const user of users) dispatch(refreshPerson(user));
      if (messages.length === 0) return;
      const parsed = dispatch(toRecords(list));
      const pending = isPaging ? [] : dispatch(pendingCopies(chatId, parsed.at(-1)?.createdAt ?? 0));
      const arrived = isPaging ? [] : dispatch(dropArrivedCopies(chatId, parsed));
      const records = [...parsed, ...pending];
      dispatch(addMessages(Object.fromEntries(records.map((message) => [message.id, message]))));

      const page = records.map(({ id }) => id);
      const others = shownKeys.filter((key) => !arrived.includes(key));
      const keys = downside ? [...others, ...page] : [...page, ...others];
      if (replaceIds) {
        // Saving this list would replace all messages of the chat in the local database, which contains more of them.
        dispatch(updateChat({ id: chatId, messageIds: uniqueList(keys) }));
        return;
      }
      if (isPaging) dispatch(updateChatHistoryCahceIndexDb(chatId, records, downside));
      else dispatch(updateChatHistoryIndexDb(chatId, records));
      const joint = isPaging ? (downside ? shownKeys : page).at(-1) : keys.at(-1);
      dispatch(updateMessageIdsToChat(keys, chatId, anchorKey || joint));
    } catch (failure) {
      dispatch(handleCommonErr(failure, '[message panel action parseMessages]'));
    }
  };
