import type { Chat } from '../../server/chatAdapters/records';
import { createChatRecord } from './createChatRecord';

type ChatMap = Record<string, Partial<Chat>>;

/** Where the person was in a chat, and who was typing there, means nothing to the next start. */
export function stripTransientChatFields(chats: Readonly<Record<string, unknown>>): ChatMap {
  const kept: ChatMap = {};
  for (const [id, chat] of Object.entries(chats)) {
    if (typeof chat !== 'object' || chat === null) continue;
    const { lastScrollTop, openUnreadCount, newMessagesLineId, newMessagesAbove, ...rest } = chat as Partial<Chat>;
    const { historyLoadError, chatActivity, looseFrom, ...fields } = rest;
    kept[id] = fields;
  }
  return kept;
}

/** Most of a record is as in any chat. Written out it would be several times as long, and every start reads it. */
export function shorten(chats: Readonly<ChatMap>): ChatMap {
  const usual = createChatRecord(0);
  const isOwn = ([name, value]: [string, unknown]) => {
    const other = usual[name as keyof Chat];
    return Array.isArray(value) && Array.isArray(other) ? value.length > 0 : value !== other;
  };
  const shortened = Object.entries(chats).map(([id, chat]) => [
    id,
    Object.fromEntries(Object.entries(chat).filter(isOwn)),
  ]);
  return Object.fromEntries(shortened);
}

/** The chat list as the last run left it. Throws when it can't be read: the caller goes on without it. */
export function loadChatsSnapshot(): ChatMap {
  const stored = stripTransientChatFields(JSON.parse(localStorage.getItem('chatsById') ?? '{}') ?? {});
  return Object.fromEntries(Object.entries(stored).map(([id, fields]) => [id, { ...createChatRecord(0), ...fields }]));
}
