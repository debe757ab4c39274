import type { Reducer } from '@reduxjs/toolkit';
import { Table } from '../../foundation/store/Table';
import type { TableIndex } from '../../foundation/store/TableIndex';
import type { Chat } from '../../server/chatAdapters/records';
import type { ChatActionOf, ChatActionType } from './chatActionTypes';
import { chatListHandlers } from './chatIdLists';
import { chatRecordHandlers, showAllChats, showOnlyUnreadChats } from './chatsById';
import { readStoredFlag, readStoredOpenChats } from './storedChatChoices';

export interface ChatsState {
  byId: Table<Chat>;
  /** Chat IDs keyed by room ID. Needed because events contain only the room ID. */
  chatIdsByRoom: TableIndex;
  /**
   * Number of unread chats for the app's badge. Updated with each change, so that the badge doesn't have to check all
   * chats.
   */
  unreadChatCount: number;
  importantChatCount: number;
  /** Sorted as in the chat list. */
  pinnedChatIds: readonly string[];
  /** Latest first. An open chat is either here or in `pinnedChatIds`. A closed chat is in neither list. */
  openChatIds: readonly string[];
  /** True while messages of any chat are being loaded. `historyLoads` contains the chat ID of each running request. */
  getHistoryinProgress: boolean;
  historyLoads: readonly string[];
  isLockPinnedChats: boolean;
  isShowOnlyUnreadChats: boolean;
  isChatsListInProgress: boolean | null;
  chatSearchString: string;
  chatSearchResultsIds: string[];
  chatSearchResultsObjs: Record<string, Chat>;
  chatSearchResultsProgress: boolean | null;
  isShowLoaderChatHistory: boolean;
  /** Chat IDs of the running history requests that show a spinner. */
  shownHistoryLoads: readonly string[];
  /** Who sees that the user is typing: nobody for "NONE", direct chats for "PRIVATE", or else everybody. */
  indicatorSetting: unknown;
  areChatsDirty: boolean;
}

/** Each handler returns the parts of the state that its action changes. */
export type ChatHandlers = {
  [Type in ChatActionType]?: (state: ChatsState, action: ChatActionOf<Type>) => Partial<ChatsState>;
};

const initialState = (): ChatsState => ({
  byId: Table.empty(),
  chatIdsByRoom: Table.empty(),
  unreadChatCount: 0,
  importantChatCount: 0,
  pinnedChatIds: [],
  openChatIds: readStoredOpenChats(),
  getHistoryinProgress: false,
  historyLoads: [],
  isLockPinnedChats: readStoredFlag('isLockPinnedChats'),
  isShowOnlyUnreadChats: readStoredFlag('isShowOnlyUnreadChats'),
  isChatsListInProgress: null,
  chatSearchString: '',
  chatSearchResultsIds: [],
  chatSearchResultsObjs: {},
  chatSearchResultsProgress: null,
  isShowLoaderChatHistory: false,
  shownHistoryLoads: [],
  indicatorSetting: null,
  areChatsDirty: true,
});

/** Adds a chat to `loads` when its messages begin to load, and removes it at the end. */
function changeLoads(loads: readonly string[], chatId: string, isBegun: boolean): readonly string[] {
  if (isBegun) return [...loads, chatId];
  const place = loads.indexOf(chatId);
  return place < 0 ? loads : loads.toSpliced(place, 1);
}

const handlers: ChatHandlers = {
  ...chatRecordHandlers,
  ...chatListHandlers,
  SHOW_ONLY_UNREAD_CHATS: (state) => ({ ...showOnlyUnreadChats(state), isShowOnlyUnreadChats: true }),
  SHOW_ALL_CHATS: (state) => ({ ...showAllChats(state), isShowOnlyUnreadChats: false }),
  GET_HISTORY_PROGRESS: ({ historyLoads }, { inProgress, chatId }) => {
    const loads = changeLoads(historyLoads, chatId, inProgress);
    return { historyLoads: loads, getHistoryinProgress: loads.length > 0 };
  },
  LOCK_PINNED_CHATS: () => ({ isLockPinnedChats: true }),
  UNLOCK_PINNED_CHATS: () => ({ isLockPinnedChats: false }),
  CHATS_LIST_PROGRESS: (_, { inProgress }) => ({ isChatsListInProgress: inProgress }),
  SET_CHAT_SEARCH_STRING: (_, { str }) => ({ chatSearchString: str }),
  CLEAR_CHAT_SEARCH_STRING: () => ({ chatSearchString: '' }),
  SET_CHAT_SEARCH_RESULTS_IDS: (_, { list }) => ({ chatSearchResultsIds: list }),
  CLEAR_CHAT_SEARCH_RESULTS_IDS: () => ({ chatSearchResultsIds: [] }),
  SET_CHAT_SEARCH_RESULTS_OBJS: (_, { objs }) => ({ chatSearchResultsObjs: objs }),
  SET_CHAT_SEARCH_RESULTS_PROGRESS: (_, { progress }) => ({ chatSearchResultsProgress: progress }),
  CHAT_HISTORY_SHOW_LOADER: ({ shownHistoryLoads }, { isShow, chatId }) => {
    const loads = changeLoads(shownHistoryLoads, chatId, isShow);
    return { shownHistoryLoads: loads, isShowLoaderChatHistory: loads.length > 0 };
  },
  CHAT_INDICATOR_SETTiNG: (_, { indicatorSetting }) => ({ indicatorSetting }),
  SET_CHATS_ARE_DIRTY: () => ({ areChatsDirty: true }),
  SET_CHATS_ARE_NOT_DIRTY: () => ({ areChatsDirty: false }),
};

export const chatsReducer: Reducer<ChatsState> = (state = initialState(), action) => {
  if (!Object.hasOwn(handlers, action.type)) return state;
  const handle = handlers[action.type as ChatActionType] as (of: ChatsState, by: unknown) => Partial<ChatsState>;
  const changed = handle(state, action);
  const isSame = Object.entries(changed).every(([member, value]) => state[member as keyof ChatsState] === value);
  return isSame ? state : { ...state, ...changed };
};
