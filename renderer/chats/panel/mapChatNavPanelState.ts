import type { RootState } from '../../foundation/store/store';
import { isNoteToSelfEnabled, noteToSelfChatId } from '../store/noteToSelf';

/** What the chat list as a whole shows; each section and row reads its own. */
export function mapChatNavPanelState(state: RootState) {
  const { auth, chats, chatNavigation, channels, navigation } = state;
  const { roomList } = channels;
  const hasFinished = chats.isChatsListInProgress === false;
  const selfId = noteToSelfChatId(auth.currentUserId);
  // After a sign-in the lists are there before the chats.
  const isKnown = (id: string) => chats.byId.has(id);
  const isNoteToSelfMissing = selfId !== null && !chats.byId.get(selfId)?.isNoteToSelf;
  return {
    selectedChatId: navigation.selectedChatId,
    scopeRoomId: chatNavigation.searchScope?.roomId ?? null,
    isShowOnlyUnreadChats: chats.isShowOnlyUnreadChats,
    hasFinished,
    hasListedChats: chats.pinnedChatIds.some(isKnown) || chats.openChatIds.some(isKnown),
    roomListError: roomList.firstPageError,
    isLoadingMoreRooms: roomList.loading,
    offersNoteToSelf:
      isNoteToSelfEnabled(state) && isNoteToSelfMissing && hasFinished && roomList.firstPageError === null,
  };
}
