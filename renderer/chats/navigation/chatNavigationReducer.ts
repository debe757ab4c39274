import type { Reducer, UnknownAction } from '@reduxjs/toolkit';
import { combineReducers } from '../../foundation/store/combineReducers';
import { chatNavigationActionTypes as types } from './chatNavigationActionTypes';
import { type CollapseKey, isStoredCollapsed } from './sectionCollapseKeys';

/** The conversation to which the chat search is limited. */
interface ChatSearchScope {
  roomId: number;
  name: string;
  /**
   * Time at which the user limited the search to this conversation. If they do so again, the new time focuses the
   * search box again.
   */
  requestedAt: number;
}

const collapsed =
  (key: CollapseKey, type: string): Reducer<boolean> =>
  (state = isStoredCollapsed(key), action: UnknownAction) =>
    action.type === type ? Boolean((action.payload as { isCollapsed: boolean }).isCollapsed) : state;

function searchScope(state: ChatSearchScope | null = null, action: UnknownAction): ChatSearchScope | null {
  if (action.type === types.CLEAR_CHAT_SEARCH_SCOPE) return null;
  if (action.type !== types.SET_CHAT_SEARCH_SCOPE) return state;
  const scope = action.payload as ChatSearchScope;
  return Number.isFinite(scope?.roomId) ? scope : null;
}

function isShowLoader(state = false, { type }: UnknownAction): boolean {
  if (type === types.SHOW_LOADER_IN_CHAT_NAVIGATION) return true;
  return type === types.HIDE_LOADER_IN_CHAT_NAVIGATION ? false : state;
}

export const chatNavigationReducer = combineReducers({
  searchScope,
  isActiveChatCollapsed: collapsed('isActiveChatCollapsed', types.SET_IS_ACTIVE_CHAT_COLLAPSED),
  isPinnedChatCollapsed: collapsed('isPinnedChatCollapsed', types.SET_IS_PINNED_CHAT_COLLAPSED),
  isChannelsChatCollapsed: collapsed('isChannelsChatCollapsed', types.SET_IS_CHANNELS_CHAT_COLLAPSED),
  isShowLoader,
});
