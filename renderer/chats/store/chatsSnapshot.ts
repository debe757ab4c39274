import type { Chat } from '../../server/chatAdapters/records';

type ChatMap = Record<string, Partial<Chat>>;

/** Where the person was in a chat means nothing to the next start. */
export function stripTransientChatFields(chats: Readonly<Record<string, unknown>>): ChatMap {
  const kept: ChatMap = {};
  for (const [id, chat] of Object.entries(chats)) {
    if (typeof chat !== 'object' || chat === null) continue;
    const { lastScrollTop, openUnreadCount, newMessagesLineId, newMessagesAbove, historyLoadError, ...fields } =
      chat as Partial<Chat>;
    kept[id] = fields;
  }
  return kept;
}

/** The chat list as the last run left it. Throws when it can't be read: the caller goes on without it. */
export const loadChatsSnapshot = (): ChatMap =>
  stripTransientChatFields(JSON.parse(localStorage.getItem('chatsById') ?? '{}') ?? {});
