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

/** ID of the scrolling element of the conversation. */
const SCROLL_BOX = 'scrollbarchatitem';

const keepScrollPosition = (): AppThunk => (dispatch, getState) => {
  const { selectedChatId } = getState().navigation;
  const box = document.getElementById(SCROLL_BOX);
  // At least 1, because 0 means that no position is stored.
  if (selectedChatId && box) dispatch(updateChat({ id: selectedChatId, lastScrollTop: Math.max(box.scrollTop, 1) }));
};

/**
 * Marks a chat as read when it is opened. If it opens at an older message, it stays unread, because the newest messages
 * are not visible.
 */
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
      // Number of messages below the "new messages" line.
      ...(isFresh && { openUnreadCount: unreadCount, newMessagesLineId: null }),
    };
    dispatch(isHidden ? updateChat({ id: chatId, ...opened }) : showRead(chatId, opened));
    // Messages that are still loading have not been seen yet.
    const isSeen = (unreadCount > 0 || isUnread) && hasNewest(getState(), chat) && !isHidden;
    dispatch(isSeen ? readRoomNow(teamId) : releaseRoomRead(teamId));
  };

/**
 * Runs when the messages of an unread chat have loaded. Marks the chat as read if the user can see them, and otherwise
 * as unread again. When a notification was clicked, the window may get the focus only later, which still counts as
 * seen.
 */
const settleUnread =
  (before: Chat, wasWatched: boolean): AppThunk =>
  (dispatch, getState) => {
    const { id, teamId, unreadCount, isUnread } = before;
    const chat = getState().chats.byId.get(id);
    // The chat is already marked as unread, because it opened at an older message or has received a new one.
    if (!chat || !(unreadCount > 0 || isUnread) || chat.isUnread) return;
    const isThere = isWindowWatched() || !(wasWatched || isPageCovered());
    const isSeen = isThere && hasNewest(getState(), chat) && isRoomShown(getState(), id);
    if (isSeen) dispatch(readRoomNow(teamId, newestServerId(before)));
    else {
      dispatch(showUnread(id, Math.max(unreadCount, 1)));
      // The chat may have been read on another device.
      dispatch(rereadRoomListFields(teamId, { unread: true }));
    }
  };

/** Opens a chat at a message. Resolves when the messages have loaded, and to false when that failed. */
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
      // Waits until the panel has closed. A newly opened conversation takes the focus itself.
      if (wasBehindPanel) afterPaint(focusComposer);
      const isReady = dispatch(selectChat(chatId, messageId, serverId));
      dispatch(actions.closeAllNavigationPanels());
      dispatch(openRoom(getState().chats.byId.get(chatId)?.teamId));
      const isRead = await isReady;
      const isOpen = getState().navigation.selectedChatId === chatId;
      // The unread messages are known only after the room was created.
      if (before?.teamId === null && isOpen) dispatch(clearUnread(chatId, serverId));
      else if (before && !wasWhole) dispatch(settleUnread(before, wasWatched));
      return isRead;
    } catch (failure) {
      log.error('[navigation actions]: selectChatId : ', (failure as Error)?.message);
      return false;
    }
  };

/** Opens a chat, optionally at a message. */
export const selectChatId =
  (chatId: string, messageId = ''): AppThunk =>
  (dispatch, getState) => {
    const isOpen = getState().navigation.selectedChatId === chatId;
    void dispatch(openChatAt(chatId, messageId));
    // A newly opened conversation takes the focus itself.
    if (isOpen) focusComposer();
  };
