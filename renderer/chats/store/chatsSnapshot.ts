import type { Chat } from '../../server/chatAdapters/records';
import { createChatRecord } from './createChatRecord';

type ChatMap = Record<string, Partial<Chat>>;

/** Removes fields that are useless after a restart, such as the scroll position and typing users. */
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

/**
 * Leaves out fields that have their default value. This makes the saved text much shorter, and the next start faster.
 */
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

/** Returns the chats that the app saved before it was last closed. Throws when they can't be read. */
export function loadChatsSnapshot(): ChatMap {
  const stored = stripTransientChatFields(JSON.parse(localStorage.getItem('chatsById') ?? '{}') ?? {});
  return Object.fromEntries(Object.entries(stored).map(([id, fields]) => [id, { ...createChatRecord(0), ...fields }]));
}
