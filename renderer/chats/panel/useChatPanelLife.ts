import { type RefObject, useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { isWithin } from '../../../common/isWithin';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { registerMenuCommandHandler } from '../../navigation/menuCommands';
import { clearChatSearchString, setChatSearchResultsProgress } from '../lifecycle/chatUpdates';
import { chatNavigationActions } from '../navigation/chatNavigationActions';
import { loadRoomGroups } from '../roomGroups/roomGroupThunks';
import { foldSection } from './clearChatSearch';

const GROUPS_REST_MS = 15_000;

declare global {
  /** Expands a section of the chat list. `closeAccordion` collapses it. Both are for code outside this repository. */
  var openAccordion: ((section: string, save?: boolean) => void) | undefined;
  var closeAccordion: ((section: string, save?: boolean) => void) | undefined;
}

/**
 * Stops limiting the search to one conversation when this conversation disappears from the list, or when the user opens
 * another conversation.
 */
function useFittingScope(): void {
  const dispatch = useDispatch<AppDispatch>();
  const isMisfit = useSelector(({ chats, chatNavigation, navigation }: RootState) => {
    const roomId = chatNavigation.searchScope?.roomId;
    if (!roomId) return false;
    const selectedRoom = chats.byId.get(navigation.selectedChatId)?.teamId;
    return !chats.chatIdsByRoom.has(roomId) || Boolean(selectedRoom && selectedRoom !== roomId);
  });
  useEffect(() => {
    if (isMisfit) dispatch(chatNavigationActions.clearChatSearchScope());
  }, [dispatch, isMisfit]);
}

/** Registers listeners while the chat list is shown. Resets the search when the list closes. */
export function useChatPanelLife(searchInput: RefObject<HTMLInputElement | null>): void {
  const dispatch = useDispatch<AppDispatch>();
  useFittingScope();

  useEffect(() => {
    globalThis.openAccordion = (section, save) => dispatch(foldSection(section, false, save));
    globalThis.closeAccordion = (section, save) => dispatch(foldSection(section, true, save));
    let readAt = Number.NEGATIVE_INFINITY;
    const onFocus = () => {
      if (isWithin(GROUPS_REST_MS, readAt)) return;
      readAt = Date.now();
      void dispatch(loadRoomGroups());
    };
    addEventListener('focus', onFocus);
    const endFind = registerMenuCommandHandler('chat.find', () => {
      searchInput.current?.focus();
      searchInput.current?.select();
    });
    return () => {
      removeEventListener('focus', onFocus);
      endFind();
      // Resets the search when the chat list closes, not when it opens, because a search in a conversation opens the
      // list and must not be lost.
      dispatch(chatNavigationActions.clearChatSearchScope());
      dispatch(clearChatSearchString());
      dispatch(setChatSearchResultsProgress(null));
    };
  }, [dispatch, searchInput]);
}
