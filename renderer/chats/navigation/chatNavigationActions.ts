/*
 * Builds the actions that change the search scope, the collapsed sections and the loader of the
 * chat list. They are plain objects, which `chatNavigationReducer` handles.
 */
import { chatNavigationActionTypes as types } from './chatNavigationActionTypes';
import type { CollapseKey } from './sectionCollapseKeys';

/** Collapses or expands a section of the chat list. With `persist: false`, the change is lost at the next start. */
const setCollapsed =
  (type: string, key: CollapseKey) =>
  (isCollapsed: boolean, persist = true) => {
    // Saved as the text "true" or "false", because `isStoredCollapsed` compares with "true" when
    // the reducer needs its initial state.
    if (persist) localStorage.setItem(key, String(isCollapsed));
    return { type, payload: { isCollapsed } };
  };

export const chatNavigationActions = {
  // A room ID given as text becomes a number, so "1" is stored as 1. Text such as "two" becomes
  // `NaN`, for which the reducer sets the scope to null.
  setChatSearchScope: (roomId: number | string, name = '') => ({
    type: types.SET_CHAT_SEARCH_SCOPE,
    payload: { roomId: Number(roomId), name, requestedAt: Date.now() },
  }),
  clearChatSearchScope: () => ({ type: types.CLEAR_CHAT_SEARCH_SCOPE }),
  setIsActiveChatCollapsed: setCollapsed(types.SET_IS_ACTIVE_CHAT_COLLAPSED, 'isActiveChatCollapsed'),
  setIsPinnedChatCollapsed: setCollapsed(types.SET_IS_PINNED_CHAT_COLLAPSED, 'isPinnedChatCollapsed'),
  setIsChannelsChatCollapsed: setCollapsed(types.SET_IS_CHANNELS_CHAT_COLLAPSED, 'isChannelsChatCollapsed'),
  showLoader: (show = true) => ({
    type: show ? types.SHOW_LOADER_IN_CHAT_NAVIGATION : types.HIDE_LOADER_IN_CHAT_NAVIGATION,
  }),
};
