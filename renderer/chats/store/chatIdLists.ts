/*
 * Keeps the order of the pinned and the open chats as two independent lists of chat IDs. Each
 * handler returns just the list it changes, built by small helpers that never modify the old
 * array. Adding and moving both put the ID at the front.
 */
import type { ChatHandlers } from './chatsReducer';

type Ids = readonly string[];

/** Removes duplicates. Returns an empty list if the value is not an array. */
export const uniqueList = (list: unknown): string[] => (Array.isArray(list) ? [...new Set(list)] : []);

/**
 * For example, `c` in `a, b, c` gives `c, a, b`. An ID that is already first returns the same
 * array.
 */
function toFront(ids: Ids, id: string): Ids {
  const at = ids.indexOf(id);
  if (at === 0) return ids;
  return at < 0 ? [id].concat(ids) : [id].concat(ids.slice(0, at), ids.slice(at + 1));
}

/**
 * Returns the same array if the ID isn't in it.
 */
const without = (ids: Ids, id: string): Ids => (ids.includes(id) ? ids.filter((other) => other !== id) : ids);

/**
 * `to` counts after the removal: moving 0 to 2 in `a, b, c` gives `b, c, a`. If there is no ID at
 * `from`, nothing changes.
 */
function moved(ids: Ids, from: number, to: number): Ids {
  const [id] = ids.slice(from, from + 1);
  return id === undefined ? ids : ids.toSpliced(from, 1).toSpliced(to, 0, id);
}

export const chatListHandlers: ChatHandlers = {
  ADD_PINNED_LIST: (_, { list }) => ({ pinnedChatIds: [...list] }),
  ADD_PINNED_CHAT: ({ pinnedChatIds }, { chatId }) => ({ pinnedChatIds: toFront(pinnedChatIds, chatId) }),
  REMOVE_CHAT_ID_FROM_PINNED: ({ pinnedChatIds }, { chatId }) => ({ pinnedChatIds: without(pinnedChatIds, chatId) }),
  MOVE_PINNED_LIST: ({ pinnedChatIds }, { chatId }) => ({ pinnedChatIds: toFront(pinnedChatIds, chatId) }),
  SWAP_PINNED_CHAT_IDS: ({ pinnedChatIds }, { oldIndex, newIndex }) => ({
    pinnedChatIds: moved(pinnedChatIds, oldIndex, newIndex),
  }),
  SET_OPENED_LIST: (_, { list }) => ({ openChatIds: uniqueList(list) }),
  ADD_OPENED_CHAT: ({ openChatIds }, { chatId }) => ({ openChatIds: toFront(openChatIds, chatId) }),
  REMOVE_CHAT_ID_FROM_OPENED: ({ openChatIds }, { chatId }) => ({ openChatIds: without(openChatIds, chatId) }),
  MOVE_OPENED_LIST: ({ openChatIds }, { chatId }) => ({ openChatIds: toFront(openChatIds, chatId) }),
  CLEAR_OPENED_LIST: () => ({ openChatIds: [] }),
};
