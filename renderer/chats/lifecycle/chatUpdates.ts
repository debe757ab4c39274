/*
 * Builds the actions that change the chat store, and wraps them in thunks where a change depends
 * on the current state. Changes to the list of open chats, except emptying it, go through
 * `changeOpenChats`, which saves the list once the store has it. Changes to fields go through
 * `updateChat`, which ignores unknown chats. Some plain creators also write to storage at the
 * moment they are called, before anything is dispatched.
 */
import { addUpdateLastFullAck } from '../../conversation/store/lastMsgFullAckSlice';
import { recordAutomaticMove } from '../../foundation/inputGuard/pointerActivity';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import type { Chat } from '../../server/chatAdapters/records';
import {
  type ChatAction,
  type ChatActionOf,
  type ChatActionType,
  type ChatFields,
  chatActionTypes as types,
} from '../store/chatActionTypes';
import { uniqueList } from '../store/chatIdLists';
import { createChatRecord } from '../store/createChatRecord';
import { findChatByRoomId } from '../store/findChatByRoomId';
import { forgetUnsavedOpenChats, saveFlag, saveOpenChats } from '../store/storedChatChoices';

/** Returns the action unchanged, so that TypeScript checks its fields. */
const act = <Type extends ChatActionType>(action: ChatActionOf<Type> & { type: Type }) => action;

export function addChat(id: string | number | null | undefined, fields: Partial<Chat> = {}) {
  // An id of 0 or '' counts as missing. It is accepted as long as `isGroupChat` is given, and the
  // record is then made with the id ''.
  if (!id && fields.isGroupChat === undefined) throw new Error("Plese provide 'id' and 'isGroupChat' properties");
  return act({ type: types.ADD_CHAT, chat: createChatRecord(id ?? '', fields) });
}

export const addChats = (chats: Readonly<Record<string, Partial<Chat>>>) => act({ type: types.ADD_CHATS, chats });
export const deleteChat = (chatId: string) => act({ type: types.DELETE_CHAT, chatId });
export const updateLastMessageID = (chatId: string, msgId: string) =>
  act({ type: types.UPDATE_LAST_MESSAGE_ID, chatId, msgId });
export const chatPanelReplaceMessageId = (chatId: string, oldMessageId: string, newMessageId: string) =>
  act({ type: types.CHAT_PANEL_REPLACE_MESSAGE_ID, chatId, oldMessageId, newMessageId });
export const chatPanelDeleteMessages = (chatId: string, messageIds: readonly string[]) =>
  act({ type: types.CHAT_PANEL_DELETE_MESSAGES, chatId, messageIds });

/** Changes fields of a chat. Does nothing if the chat is not in the store. */
export const updateChat =
  (chat: ChatFields): AppThunk =>
  (dispatch, getState) => {
    // An error from the store is logged and not thrown, so a caller that dispatches several
    // updates goes on with the next one.
    try {
      if (getState().chats.byId.has(chat.id)) dispatch(act({ type: types.UPDATE_CHAT_DATA, chat }));
    } catch (failure) {
      log.error('[ChatPanel Action] updateChat : ', (failure as Error)?.stack);
    }
  };

/**
 * Replaces the whole list of message ids, so the caller must also pass the old ones that are to
 * stay. Repeated ids are dropped: a, b, b becomes a, b.
 */
export const updateMessageIdsToChat = (keys: readonly string[], chatId: string, messageIdInView?: string | null) =>
  updateChat({ id: chatId, messageIds: uniqueList(keys), messageIdInView });

/**
 * Called after a lost connection, because events may have been missed. Each chat then loads its messages again when it
 * is opened.
 */
export const setLoadedChatsDirty = (): AppThunk => (dispatch, getState) => {
  // Chats that are dirty already are skipped, so they cause no needless update. A chat whose
  // `isDirty` is undefined counts as loaded here.
  const loaded = getState()
    .chats.byId.rows()
    .filter(({ isDirty }) => !isDirty);
  for (const { id } of loaded) dispatch(updateChat({ id, isDirty: true }));
};

export const updateChatByTeamId =
  (roomId: string | number, fields: Partial<Chat>): AppThunk =>
  (dispatch, getState) => {
    const chat = findChatByRoomId(getState(), roomId);
    if (!chat) return;
    // `id` comes after the spread, so an `id` among the fields can't redirect the change to
    // another chat. The time below is stored under the room id, not under the chat id.
    dispatch(updateChat({ ...fields, id: chat.id }));
    dispatch(addUpdateLastFullAck({ id: roomId, time: Date.now() }));
  };

/** Changes the list of open chats, and saves it for the next start of the app. */
const changeOpenChats =
  (action: ChatAction): AppThunk =>
  (dispatch, getState) => {
    // The order matters: the state is read after the dispatch, so that the new list is saved and
    // not the old one.
    dispatch(action);
    saveOpenChats(getState().chats.openChatIds);
  };

export const setOpenedList = (list: readonly string[]) => changeOpenChats(act({ type: types.SET_OPENED_LIST, list }));
export const removeChatIdFromOpened = (chatId: string) =>
  changeOpenChats(act({ type: types.REMOVE_CHAT_ID_FROM_OPENED, chatId }));

/** Adds a chat to the top of the open chats, even if the user had closed it. A pinned chat keeps its position. */
export const addOpenChat =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    if (getState().chats.pinnedChatIds.includes(chatId)) return;
    // Reached only for a chat that isn't pinned. A pinned chat keeps its closing time, because the
    // line above returns first.
    chatCloseTimes.del(chatId);
    dispatch(changeOpenChats(act({ type: types.ADD_OPEN_CHAT, chatId })));
  };

/** Shows a chat in the chat list, even if the user had closed it. */
export const showInChatList =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const { byId, openChatIds, pinnedChatIds } = getState().chats;
    const isListed = openChatIds.includes(chatId) || pinnedChatIds.includes(chatId);
    // A chat without a record in the store isn't added, because the list would then hold an id
    // with nothing to show.
    if (byId.has(chatId) && !isListed) dispatch(addOpenChat(chatId));
  };

/** Empties the list of open chats. The caller must also delete the copy in local storage. */
export function clearOpenedList() {
  // Runs when the action is created, not when it is dispatched. The action doesn't pass through
  // `changeOpenChats`, so the empty list isn't saved.
  forgetUnsavedOpenChats();
  return act({ type: types.CLEAR_OPENED_LIST });
}

/**
 * The actions for pinned chats save nothing. A caller that needs the order to last saves it
 * itself, as `togglePinUnPin` does while the pinned chats are locked.
 */
export const addPinnedList = (list: readonly string[]) => act({ type: types.ADD_PINNED_LIST, list });
export const removeChatIdFromPinned = (chatId: string) => act({ type: types.REMOVE_CHAT_ID_FROM_PINNED, chatId });
export const swapPinnedChatIds = (oldIndex: number, newIndex: number) =>
  act({ type: types.SWAP_PINNED_CHAT_IDS, oldIndex, newIndex });

export function setIsLockPinnedChats(isLocked: boolean) {
  // The flag is saved as soon as this function is called, so a caller that doesn't dispatch the
  // result leaves the store and the storage with different values.
  saveFlag('isLockPinnedChats', isLocked);
  return act({ type: isLocked ? types.LOCK_PINNED_CHATS : types.UNLOCK_PINNED_CHATS });
}

export function setIsShowUnreadChats(isOnlyUnread: boolean) {
  saveFlag('isShowOnlyUnreadChats', isOnlyUnread);
  return act({ type: isOnlyUnread ? types.SHOW_ONLY_UNREAD_CHATS : types.SHOW_ALL_CHATS });
}

export const setProgress = (inProgress: boolean, chatId: string) =>
  act({ type: types.GET_HISTORY_PROGRESS, inProgress, chatId });
export const setIsChatsListInProgress = (inProgress: boolean) => act({ type: types.CHATS_LIST_PROGRESS, inProgress });
/**
 * This action names no chat. To mark the chats themselves as dirty, use `setLoadedChatsDirty`.
 */
export const setChatsAreDirty = (areDirty: boolean) =>
  act({ type: areDirty ? types.SET_CHATS_ARE_DIRTY : types.SET_CHATS_ARE_NOT_DIRTY });
export const setChatSearchString = (str: string) => act({ type: types.SET_CHAT_SEARCH_STRING, str });
export const clearChatSearchString = () => act({ type: types.CLEAR_CHAT_SEARCH_STRING });
export const clearChatSearchResultsIds = () => act({ type: types.CLEAR_CHAT_SEARCH_RESULTS_IDS });
export const setChatSearchResultsProgress = (progress: boolean | null) =>
  act({ type: types.SET_CHAT_SEARCH_RESULTS_PROGRESS, progress });
export const updateChatIndicatorSetting = (indicatorSetting: unknown) =>
  act({ type: types.CHAT_INDICATOR_SETTiNG, indicatorSetting });

/** Called when a chat gets a new message. */
export const moveChatToFirstPosition =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    // Recorded on every call, even if the chat is first already or isn't listed, so that nothing
    // moves.
    recordAutomaticMove();
    try {
      const { openChatIds, pinnedChatIds, isLockPinnedChats } = getState().chats;
      if (openChatIds.includes(chatId)) {
        // With the open chats G5, G6, G8, a message in G8 moves it to the front and saves the
        // list. A message in G5 does neither.
        if (openChatIds[0] !== chatId) dispatch(changeOpenChats({ type: types.MOVE_OPENED_LIST, chatId }));
      } else if (!isLockPinnedChats && pinnedChatIds.includes(chatId)) {
        // Locked pinned chats keep their order. A chat in neither list isn't added here;
        // `showInChatList` does that.
        dispatch({ type: types.MOVE_PINNED_LIST, chatId });
      }
    } catch (failure) {
      log.error('[ChatPanel/searchPin]', failure);
    }
  };
