/*
 * Changes the chat records and keeps the room index, the unread count and the important count in
 * step with them. Handlers write through `withChat`: directly, through `change` for a chat that
 * must already exist, or in a `reduce` over several chats. `refreshed` merges loaded data into a
 * stored chat first. Results hold only part of the state, and the old state stays as it was.
 */
import { moveInIndex } from '../../foundation/store/TableIndex';
import type { Chat } from '../../server/chatAdapters/records';
import { uniqueList } from './chatIdLists';
import type { ChatHandlers, ChatsState } from './chatsReducer';
import { countsOnIcon, isRead } from './unreadRules';

/** Fields that exist only on this device. They keep their values when a chat is loaded again. */
const localChatFields = [
  'isDirty',
  'messageBody',
  'writtenPreview',
  'multimediaMessageBody',
  'replyMessageBody',
  'lastScrollTop',
  'isTopScroll',
  'isBottomScroll',
  'looseFrom',
  'isShowNewMessageText',
  'isDeleteMsgsUIOn',
  'chatActivity',
  'lastTypingEventTime',
  'lastTypingEvent',
] as const satisfies readonly (keyof Chat)[];

/**
 * The whole state fits this type too, so it can be the starting value of a `reduce`.
 */
type Records = Pick<ChatsState, 'byId' | 'chatIdsByRoom' | 'unreadChatCount' | 'importantChatCount'>;

const unread = (chat: Chat | undefined) => Number(countsOnIcon(chat));
const important = (chat: Chat | undefined) => Number(Boolean(chat?.hasImportantMessages));

/** Every change of a chat must use this function, which also updates the room index and the counts. */
function withChat(records: Records, id: string, chat: Chat | undefined): Records {
  const { byId, chatIdsByRoom, unreadChatCount, importantChatCount } = records;
  // The old record is needed to leave the old room and to subtract its share. If a chat gains
  // important messages, a count of 3 becomes 3 + 1 - 0 = 4.
  const known = byId.get(id);
  return {
    byId: chat ? byId.with(id, chat) : byId.without(id),
    chatIdsByRoom: moveInIndex(chatIdsByRoom, id, known?.teamId, chat?.teamId),
    unreadChatCount: unreadChatCount + unread(chat) - unread(known),
    importantChatCount: importantChatCount + important(chat) - important(known),
  };
}

function change(state: ChatsState, id: string, toFields: (chat: Chat) => Partial<Chat>): Partial<ChatsState> {
  const chat = state.byId.get(id);
  // An update can't create a chat, which would lack most of its fields.
  if (!chat) return {};
  const fields = toFields(chat);
  // Compares by identity. An empty `fields` also counts as the same.
  const isSame = Object.entries(fields).every(([name, value]) => chat[name as keyof Chat] === value);
  return isSame ? {} : withChat(state, id, { ...chat, ...fields });
}

function refreshed(stored: Chat | undefined, fields: Partial<Chat>, isShowOnlyUnread: boolean): Chat {
  // An empty list counts as missing, so it doesn't erase the stored IDs.
  const messageIds = fields.messageIds?.length ? fields.messageIds : (stored?.messageIds ?? []);
  const chat = { ...stored, ...fields, messageIds } as Chat;
  if (stored) {
    for (const field of localChatFields) {
      // The stored value wins even if the response has this field.
      if (Object.hasOwn(stored, field)) Object.assign(chat, { [field]: stored[field] });
    }
  }
  // Only hides. An unread chat isn't made visible here.
  if (isShowOnlyUnread && isRead(chat)) chat.isShowChat = false;
  return chat;
}

function showEach(state: ChatsState, isShown: (chat: Chat) => boolean): Records {
  // Each step continues from `records`, not from `state`, or earlier changes would be lost.
  return state.byId.rows().reduce<Records>((records, chat) => {
    const isShowChat = isShown(chat);
    return isShowChat === chat.isShowChat ? records : withChat(records, chat.id, { ...chat, isShowChat });
  }, state);
}

/**
 * Chats that are already hidden stay hidden, even if unread.
 */
export const showOnlyUnreadChats = (state: ChatsState) => showEach(state, (chat) => !isRead(chat) && chat.isShowChat);
export const showAllChats = (state: ChatsState) => showEach(state, () => true);

export const chatRecordHandlers: ChatHandlers = {
  // Replaces the whole record, including the local fields that `ADD_CHATS` keeps.
  ADD_CHAT: (state, { chat }) => withChat(state, chat.id, chat),
  DELETE_CHAT: (state, { chatId }) => withChat(state, chatId, undefined),
  UPDATE_CHAT_DATA: (state, { chat }) => change(state, chat.id, () => chat),
  ADD_CHATS: (state, { chats }) =>
    Object.entries(chats).reduce<Records>(
      (records, [id, fields]) =>
        withChat(records, id, refreshed(records.byId.get(id), fields, state.isShowOnlyUnreadChats)),
      state,
    ),
  // For a known ID, the same array goes back, so `change` sees no difference.
  ADD_MESSAGEID_TO_CHAT: (state, { chatId, messageId }) =>
    change(state, chatId, ({ messageIds }) => ({
      messageIds: messageIds.includes(messageId) ? messageIds : [...messageIds, messageId],
    })),
  UPDATE_LAST_MESSAGE_ID: (state, { chatId, msgId }) => change(state, chatId, () => ({ lastMsgId: msgId })),
  CHAT_PANEL_REPLACE_MESSAGE_ID: (state, { chatId, oldMessageId, newMessageId }) =>
    change(state, chatId, ({ messageIds }) => {
      const at = messageIds.indexOf(oldMessageId);
      // The new ID may already be in the list: replacing `t` by `7` in `t, 7` gives `7, 7`, then
      // `7`.
      return at < 0 ? {} : { messageIds: uniqueList(messageIds.with(at, newMessageId)) };
    }),
  CHAT_PANEL_DELETE_MESSAGES: (state, { chatId, messageIds: deleted }) =>
    change(state, chatId, ({ messageIds }) => ({ messageIds: messageIds.filter((id) => !deleted.includes(id)) })),
};
