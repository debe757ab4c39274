/*
 * Names the actions of the chats store and ties each one to its payload at compile time.
 * `Payloads` is looked up by the string values in `chatActionTypes`, not by their property names.
 * From both, `ChatActionOf` builds the shape of a single action and `ChatAction` the union of all
 * shapes, so a check of `type` also tells TypeScript which other fields exist. An action with a
 * payload therefore needs an entry in both places.
 */
import type { Chat } from '../../server/chatAdapters/records';

/**
 * `as const` keeps each value as a literal type. Without it, all values would be plain strings and
 * the payload lookup would find nothing.
 */
export const chatActionTypes = {
  ADD_CHAT: 'ADD_CHAT',
  DELETE_CHAT: 'DELETE_CHAT',
  UPDATE_CHAT_DATA: 'UPDATE_CHAT_DATA',
  ADD_CHATS: 'ADD_CHATS',
  ADD_MESSAGEID_TO_CHAT: 'ADD_MESSAGEID_TO_CHAT',
  CHAT_PANEL_REPLACE_MESSAGE_ID: 'CHAT_PANEL_REPLACE_MESSAGE_ID',
  CHAT_PANEL_DELETE_MESSAGES: 'CHAT_PANEL_DELETE_MESSAGES',
  UPDATE_LAST_MESSAGE_ID: 'UPDATE_LAST_MESSAGE_ID',
  SHOW_ONLY_UNREAD_CHATS: 'SHOW_ONLY_UNREAD_CHATS',
  SHOW_ALL_CHATS: 'SHOW_ALL_CHATS',
  ADD_PINNED_LIST: 'ADD_PINNED_LIST',
  ADD_PINNED_CHAT: 'ADD_PINNED_CHAT',
  REMOVE_CHAT_ID_FROM_PINNED: 'REMOVE_CHAT_ID_FROM_PINNED',
  MOVE_PINNED_LIST: 'MOVE_PINNED_LIST',
  SWAP_PINNED_CHAT_IDS: 'SWAP_PINNED_CHAT_IDS',
  ADD_OPEN_CHAT: 'ADD_OPENED_CHAT',
  SET_OPENED_LIST: 'SET_OPENED_LIST',
  REMOVE_CHAT_ID_FROM_OPENED: 'REMOVE_CHAT_ID_FROM_OPENED',
  MOVE_OPENED_LIST: 'MOVE_OPENED_LIST',
  CLEAR_OPENED_LIST: 'CLEAR_OPENED_LIST',
  GET_HISTORY_PROGRESS: 'GET_HISTORY_PROGRESS',
  LOCK_PINNED_CHATS: 'LOCK_PINNED_CHATS',
  UNLOCK_PINNED_CHATS: 'UNLOCK_PINNED_CHATS',
  CHATS_LIST_PROGRESS: 'CHATS_LIST_PROGRESS',
  SET_CHAT_SEARCH_STRING: 'SET_CHAT_SEARCH_STRING',
  CLEAR_CHAT_SEARCH_STRING: 'CLEAR_CHAT_SEARCH_STRING',
  SET_CHAT_SEARCH_RESULTS_IDS: 'SET_CHAT_SEARCH_RESULTS_IDS',
  CLEAR_CHAT_SEARCH_RESULTS_IDS: 'CLEAR_CHAT_SEARCH_RESULTS_IDS',
  SET_CHAT_SEARCH_RESULTS_OBJS: 'SET_CHAT_SEARCH_RESULTS_OBJS',
  SET_CHAT_SEARCH_RESULTS_PROGRESS: 'SET_CHAT_SEARCH_RESULTS_PROGRESS',
  CHAT_HISTORY_SHOW_LOADER: 'CHAT_HISTORY_SHOW_LOADER',
  CHAT_INDICATOR_SETTiNG: 'CHAT_INDICATOR_SETTiNG',
  SET_CHATS_ARE_DIRTY: 'SET_CHATS_ARE_DIRTY',
  SET_CHATS_ARE_NOT_DIRTY: 'SET_CHATS_ARE_NOT_DIRTY',
  // The next two actions change nothing in the store, and are only useful in the log.
  SEND_FULL_ACK_MESSAGE: 'SEND_FULL_ACK_MESSAGE',
  SEND_HALF_ACK_MESSAGE: 'SEND_HALF_ACK_MESSAGE',
} as const;

/**
 * The `id` is required, because it selects the chat to update. The other fields are optional.
 */
export type ChatFields = Partial<Chat> & Pick<Chat, 'id'>;

/**
 * A type without an entry gives `unknown`, which adds nothing when `ChatActionOf` intersects it
 * with `{ type }`.
 */
type Payload<Type> = Type extends keyof Payloads ? Payloads[Type] : unknown;

/** The payload of each action. Types that are missing here have no payload. */
interface Payloads {
  ADD_CHAT: { chat: Chat };
  DELETE_CHAT: { chatId: string };
  UPDATE_CHAT_DATA: { chat: ChatFields };
  /**
   * The keys are chat IDs. The values may be partial, because they are merged with the stored
   * chats.
   */
  ADD_CHATS: { chats: Readonly<Record<string, Partial<Chat>>> };
  ADD_MESSAGEID_TO_CHAT: { chatId: string; messageId: string };
  CHAT_PANEL_REPLACE_MESSAGE_ID: { chatId: string; oldMessageId: string; newMessageId: string };
  CHAT_PANEL_DELETE_MESSAGES: { chatId: string; messageIds: readonly string[] };
  UPDATE_LAST_MESSAGE_ID: { chatId: string; msgId: string };
  ADD_PINNED_LIST: { list: readonly string[] };
  ADD_PINNED_CHAT: { chatId: string };
  REMOVE_CHAT_ID_FROM_PINNED: { chatId: string };
  MOVE_PINNED_LIST: { chatId: string };
  /**
   * Moves one ID rather than exchanging two. `newIndex` is its position after it has been taken
   * out of the list.
   */
  SWAP_PINNED_CHAT_IDS: { oldIndex: number; newIndex: number };
  /**
   * Must match the value `ADD_OPENED_CHAT`, although the property that holds it is
   * `ADD_OPEN_CHAT`.
   */
  ADD_OPENED_CHAT: { chatId: string };
  SET_OPENED_LIST: { list: readonly string[] };
  REMOVE_CHAT_ID_FROM_OPENED: { chatId: string };
  MOVE_OPENED_LIST: { chatId: string };
  GET_HISTORY_PROGRESS: { inProgress: boolean; chatId: string };
  CHATS_LIST_PROGRESS: { inProgress: boolean };
  SET_CHAT_SEARCH_STRING: { str: string };
  SET_CHAT_SEARCH_RESULTS_IDS: { list: string[] };
  SET_CHAT_SEARCH_RESULTS_OBJS: { objs: Record<string, Chat> };
  SET_CHAT_SEARCH_RESULTS_PROGRESS: { progress: boolean | null };
  CHAT_HISTORY_SHOW_LOADER: { isShow: boolean; chatId: string };
  CHAT_INDICATOR_SETTiNG: { indicatorSetting: unknown };
}

export type ChatActionType = (typeof chatActionTypes)[keyof typeof chatActionTypes];
export type ChatActionOf<Type extends ChatActionType> = { type: Type } & Payload<Type>;
/**
 * Maps each type to its own shape first, so that a type can't be combined with the payload of
 * another.
 */
export type ChatAction = { [Type in ChatActionType]: ChatActionOf<Type> }[ChatActionType];
