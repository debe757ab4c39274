import type { AppThunk } from '../../foundation/store/store';
import {
  clearChatSearchResultsIds,
  clearChatSearchString,
  setChatSearchResultsProgress,
} from '../lifecycle/chatUpdates';
import { chatNavigationActions } from '../navigation/chatNavigationActions';
import { isStoredCollapsed, type SectionKey, sectionCollapseKeys } from '../navigation/sectionCollapseKeys';

const setters: Record<SectionKey, (isCollapsed: boolean, persist?: boolean) => { type: string }> = {
  'pinned-chats': chatNavigationActions.setIsPinnedChatCollapsed,
  'channel-chats': chatNavigationActions.setIsChannelsChatCollapsed,
  'active-chats': chatNavigationActions.setIsActiveChatCollapsed,
};
const sections = Object.keys(setters) as SectionKey[];

/** Collapses or expands a section of the chat list. If `save` is false, the change is lost at the next start. */
export const foldSection =
  (section: string, isFolded: boolean, save = true): AppThunk =>
  (dispatch) => {
    const key = section.includes('channel')
      ? 'channel-chats'
      : section.includes('active')
        ? 'active-chats'
        : 'pinned-chats';
    dispatch(setters[key](isFolded, save));
  };

/** Expands every section, because a search covers all of them. */
export const unfoldForSearch = (): AppThunk => (dispatch) => {
  for (const section of sections) dispatch(foldSection(section, false, false));
};

/** Removes the search results, and collapses the sections that the user had collapsed before. */
export const endChatSearch = (): AppThunk => (dispatch) => {
  dispatch(clearChatSearchResultsIds());
  dispatch(setChatSearchResultsProgress(null));
  for (const section of sections) {
    if (isStoredCollapsed(sectionCollapseKeys[section])) dispatch(foldSection(section, true));
  }
};

/** Empties the search box. The next search covers all conversations again. */
export const clearChatSearch = (): AppThunk => (dispatch) => {
  dispatch(chatNavigationActions.clearChatSearchScope());
  dispatch(clearChatSearchString());
  dispatch(endChatSearch());
};
