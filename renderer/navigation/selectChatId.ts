import { updateChat } from '../chats/lifecycle/chatUpdates';
import { selectChat } from '../chats/lifecycle/selectChat';
import { setChatOverlay } from '../chats/store/chatOverlay';
import { serverIdOfKey } from '../chats/store/messageKeys';
import { readRoomNow, releaseRoomRead } from '../conversation/reading/readMarking';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { setBadgeFromUnread } from '../notifications/unreadBadge';
import { isOvertaken } from '../realtime/messages/messageOrder';
import { openRoom } from '../realtime/session/openRoom';
import { navigationSliceActions as actions } from './navigationSlice';

/** The element that the conversation scrolls in. */
const SCROLL_BOX = 'scrollbarchatitem';

const keepScrollPosition = (): AppThunk => (dispatch, getState) => {
  const { selectedChatId } = getState().navigation;
  const box = document.getElementById(SCROLL_BOX);
  if (selectedChatId && box) dispatch(updateChat({ id: selectedChatId, lastScrollTop: box.scrollTop }));
};

/** Opening a chat reads it, but for one that opens at an older message: the newest aren't seen yet. */
const clearUnread =
  (chatId: string, serverId: number | null): AppThunk =>
  (dispatch, getState) => {
    const { chats, navigation } = getState();
    const chat = chats.byId.get(chatId);
    if (!chat) return;
    if (serverId && isOvertaken(chat, { serverId })) {
      dispatch(updateChat({ id: chatId, isDeleteMsgsUIOn: false, openUnreadCount: 0, newMessagesLineId: null }));
      dispatch(releaseRoomRead(chat.teamId));
      return;
    }
    const { unreadCount, isUnread, teamId } = chat;
    const read = { isUnread: false, unreadCount: 0, hasSelfMention: false };
    const isFresh = unreadCount > 0 || navigation.selectedChatId !== chatId;
    setChatOverlay(chatId, read);
    dispatch(
      updateChat({
        id: chatId,
        ...read,
        isDeleteMsgsUIOn: false,
        chatActivity: { compose: [], paused: [], str: '' },
        // Where the line above the new messages stands.
        ...(isFresh && { openUnreadCount: unreadCount, newMessagesLineId: null }),
      }),
    );
    if (unreadCount > 0 || isUnread) {
      dispatch(readRoomNow(teamId));
      dispatch(setBadgeFromUnread());
    } else dispatch(releaseRoomRead(teamId));
  };

/** Opens a chat at one of its messages, by its key or by what the server calls it. Resolves when the messages are there. */
export const openChatAt =
  (chatId: string, messageId: string, serverId = serverIdOfKey(messageId)): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    try {
      dispatch(keepScrollPosition());
      dispatch(clearUnread(chatId, serverId));
      dispatch(actions.selectChat(chatId));
      const isReady = dispatch(selectChat(chatId, messageId, serverId));
      dispatch(actions.closeAllNavigationPanels());
      dispatch(openRoom(getState().chats.byId.get(chatId)?.teamId));
      await isReady;
    } catch (failure) {
      log.error('[navigation actions]: selectChatId : ', (failure as Error)?.message);
    }
  };

/** Opens a chat, optionally at one of its messages. */
export const selectChatId =
  (chatId: string, messageId = ''): AppThunk =>
  (dispatch) =>
    void dispatch(openChatAt(chatId, messageId));
