import { selectRoomList, selectRoomListFirstPageError } from '../../channels/channelsSelectors';
import type { RootState } from '../../foundation/store/store';
import { isNoteToSelfEnabled, noteToSelfChatId } from '../store/noteToSelf';

/** State for the chat list as a whole. Each section and each row selects its own state. */
export function mapChatNavPanelState(state: RootState) {
  const { auth, chats, chatNavigation, navigation } = state;
  const roomListError = selectRoomListFirstPageError(state);
  const hasFinished = chats.isChatsListInProgress === false;
  const selfId = noteToSelfChatId(auth.currentUserId);
  // After a sign-in, `pinnedChatIds` and `openChatIds` contain IDs of chats that are not loaded yet and have no row.
  const isKnown = (id: string) => chats.byId.has(id);
  const isNoteToSelfMissing = selfId !== null && !chats.byId.get(selfId)?.isNoteToSelf;
  return {
    selectedChatId: navigation.selectedChatId,
    scopeRoomId: chatNavigation.searchScope?.roomId ?? null,
    isShowOnlyUnreadChats: chats.isShowOnlyUnreadChats,
    hasFinished,
    hasListedChats: chats.pinnedChatIds.some(isKnown) || chats.openChatIds.some(isKnown),
    roomListError,
    isLoadingMoreRooms: selectRoomList(state).loading,
    // Not `hasFinished`, because the rows below would move whenever the list is loaded again.
    offersNoteToSelf: isNoteToSelfEnabled(state) && isNoteToSelfMissing && selectRoomList(state).firstPageRead,
  };
}
