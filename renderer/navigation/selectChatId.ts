import { listChat, updateChat } from '../chats/lifecycle/chatUpdates';
import { selectChat } from '../chats/lifecycle/selectChat';
import { serverIdOfKey } from '../chats/store/messageKeys';
import { showRead, showUnread } from '../chats/store/unreadState';
import { focusComposer } from '../composer/focus/focusComposer';
import { hasNewest } from '../conversation/reading/hasNewest';
import { readRoomNow } from '../conversation/reading/readMarking';
import { releaseRoomRead } from '../conversation/reading/unreadMarks';
import { afterPaint } from '../foundation/afterPaint';
import { isPageCovered } from '../foundation/dialogs/useIsTopDialog';
import { log } from '../foundation/log/log';
import { wasCalledBehindDialog } from '../foundation/meantInput/calledIn';
import type { AppThunk } from '../foundation/store/store';
import { isRoomShown } from '../notifications/notificationState';
import { isOvertaken, newestServerId } from '../realtime/messages/messageOrder';
import { isWindowWatched } from '../realtime/presence/personThere';
import { rereadRoomListFields } from '../realtime/rooms/refreshRoom';
import { openRoom } from '../realtime/session/openRoom';
import type { Chat } from '../server/chatAdapters/records';
import { isConversationCovered } from './isConversationCovered';
import { navigationSliceActions as actions } from './navigationSlice';
import { uncoverConversation } from './panelThunks';

/** The element that the conversation scrolls in. */
const SCROLL_BOX = 'scrollbarchatitem';

const keepScrollPosition = (): AppThunk => (dispatch, getState) => {
  const { selectedChatId } = getState().navigation;
  const box = document.getElementById(SCROLL_BOX);
  // The very top is a place like any other.
  if (selectedChatId && box) dispatch(updateChat({ id: selectedChatId, lastScrollTop: Math.max(box.scrollTop, 1) }));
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
    const isFresh = unreadCount > 0 || navigation.selectedChatId !== chatId;
    const isHidden = wasCalledBehindDialog();
    const opened = {
      isDeleteMsgsUIOn: false,
      chatActivity: { compose: [], paused: [], str: '' },
      // Where the line above the new messages stands.
      ...(isFresh && { openUnreadCount: unreadCount, newMessagesLineId: null }),
    };
    dispatch(isHidden ? updateChat({ id: chatId, ...opened }) : showRead(chatId, opened));
    // What still has to be loaded isn't seen yet.
    const isSeen = (unreadCount > 0 || isUnread) && hasNewest(getState(), chat) && !isHidden;
    dispatch(isSeen ? readRoomNow(teamId) : releaseRoomRead(teamId));
  };

/**
 * An unread chat whose messages were still to be loaded: they are there by now, or nobody has seen them. Whoever opens it from
 * a notification may come to the window only after that, and hasn't turned away.
 */
const settleUnread =
  (before: Chat, wasWatched: boolean): AppThunk =>
  (dispatch, getState) => {
    const { id, teamId, unreadCount, isUnread } = before;
    const chat = getState().chats.byId.get(id);
    // A chat that opened at an older message, or heard of a new one, shows as unread already.
    if (!chat || !(unreadCount > 0 || isUnread) || chat.isUnread) return;
    const isThere = isWindowWatched() || !(wasWatched || isPageCovered());
    const isSeen = isThere && hasNewest(getState(), chat) && isRoomShown(getState(), id);
    if (isSeen) dispatch(readRoomNow(teamId, newestServerId(before)));
    else {
      dispatch(showUnread(id, Math.max(unreadCount, 1)));
      // The chat may have been read elsewhere.
      dispatch(rereadRoomListFields(teamId, { unread: true }));
    }
  };

/**
 * Opens a chat at one of its messages, by its key or by what the server calls it. Resolves once the
 * messages are there, or to false when they could not be read.
 */
export const openChatAt =
  (chatId: string, messageId: string, serverId = serverIdOfKey(messageId)): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const before = getState().chats.byId.get(chatId);
    const wasWhole = before && hasNewest(getState(), before);
    const wasWatched = isWindowWatched();
    const wasBehindPanel = getState().navigation.selectedChatId === chatId && isConversationCovered(getState());
    try {
      dispatch(keepScrollPosition());
      dispatch(clearUnread(chatId, serverId));
      dispatch(listChat(chatId));
      dispatch(actions.selectChat(chatId));
      dispatch(uncoverConversation());
      // Once the panel has gone. A conversation that opens takes the focus itself.
      if (wasBehindPanel) afterPaint(focusComposer);
      const isReady = dispatch(selectChat(chatId, messageId, serverId));
      dispatch(actions.closeAllNavigationPanels());
      dispatch(openRoom(getState().chats.byId.get(chatId)?.teamId));
      const isRead = await isReady;
      const isOpen = getState().navigation.selectedChatId === chatId;
      // What is unread there is known only since there is a room.
      if (before?.teamId === null && isOpen) dispatch(clearUnread(chatId, serverId));
      else if (before && !wasWhole) dispatch(settleUnread(before, wasWatched));
      return isRead;
    } catch (failure) {
      log.error('[navigation actions]: selectChatId : ', (failure as Error)?.message);
      return false;
    }
  };

/** Opens a chat, optionally at one of its messages. */
export const selectChatId =
  (chatId: string, messageId = ''): AppThunk =>
  (dispatch, getState) => {
    const isOpen = getState().navigation.selectedChatId === chatId;
    void dispatch(openChatAt(chatId, messageId));
    // A conversation that opens takes the focus itself.
    if (isOpen) focusComposer();
  };
