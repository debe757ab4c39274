import { showInChatList, updateChat } from '../chats/lifecycle/chatUpdates';
import { selectChat } from '../chats/lifecycle/selectChat';
import { cancelHidingChat, hideReadChat } from '../chats/panel/hideReadChat';
import { serverIdOfKey } from '../chats/store/messageKeys';
import { showRead, showUnread } from '../chats/store/unreadState';
import { focusComposer } from '../composer/focus/focusComposer';
import { opensAtEnd } from '../conversation/list/savedScrollPositions';
import { hasNewest } from '../conversation/reading/hasNewest';
import { readRoomNow } from '../conversation/reading/readMarking';
import { releaseRoomRead } from '../conversation/reading/unreadMarks';
import { markedUnreadRooms } from '../conversation/store/markedUnreadRooms';
import { afterPaint } from '../foundation/afterPaint';
import { isPageCovered } from '../foundation/dialogs/useIsTopDialog';
import { wasOpenedBehindDialog } from '../foundation/inputGuard/openedFromOutside';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { isRoomShown } from '../notifications/notificationState';
import { isOvertaken, newestServerId } from '../realtime/messages/messageOrder';
import { isWindowWatched } from '../realtime/presence/userActivity';
import { rereadRoomListFields } from '../realtime/rooms/refreshRoom';
import { openRoom } from '../realtime/session/openRoom';
import type { Chat } from '../server/chatAdapters/records';
import { isConversationCovered } from './isConversationCovered';
import { navigationSliceActions as actions } from './navigationSlice';
import { uncoverConversation } from './panelThunks';

/** HTML ID of the element in which the conversation scrolls. */
const SCROLL_BOX = 'scrollbarchatitem';
/**
 * Milliseconds before a read chat disappears from the list of unread chats, so that its row doesn't vanish under the
 * pointer.
 */
const LEAVE_MS = 500;

/** Focuses the composer, unless the user has clicked a notification while a form covers the chat. */
const focusOpenChat = () => {
  if (!wasOpenedBehindDialog()) focusComposer();
};

const saveLastScrollTop = (): AppThunk => (dispatch, getState) => {
  const { selectedChatId } = getState().navigation;
  const box = document.getElementById(SCROLL_BOX);
  // Stores at least 1, because 0 means that no scroll position is stored.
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
    const isHidden = wasOpenedBehindDialog();
    const opened = {
      isDeleteMsgsUIOn: false,
      chatActivity: { compose: [], paused: [], str: '' },
      // `openUnreadCount` is the number of messages that the "new messages" line marks as new.
      ...(isFresh && { openUnreadCount: unreadCount, newMessagesLineId: null }),
    };
    dispatch(isHidden ? updateChat({ id: chatId, ...opened }) : showRead(chatId, opened));
    // Messages that are still loading have not been seen yet, so the server isn't told that the room was read.
    const isSeen = (unreadCount > 0 || isUnread) && hasNewest(getState(), chat) && !isHidden;
    dispatch(isSeen ? readRoomNow(teamId) : releaseRoomRead(teamId));
  };

/**
 * Called when the messages of an unread chat have loaded. Marks the chat as read if the user has seen them, and
 * otherwise as unread again. After a click on a notification, they count as seen even if the window doesn't have the
 * focus yet.
 */
const settleUnread =
  (before: Chat, wasWatched: boolean): AppThunk =>
  (dispatch, getState) => {
    const { id, teamId, unreadCount, isUnread } = before;
    const chat = getState().chats.byId.get(id);
    // Nothing to do if the chat had no unread messages, or if it is unread again, for example because of a new message.
    if (!chat || !(unreadCount > 0 || isUnread) || chat.isUnread) return;
    const isThere = isWindowWatched() || !(wasWatched || isPageCovered());
    const isSeen = isThere && hasNewest(getState(), chat) && isRoomShown(getState(), id);
    if (isSeen) dispatch(readRoomNow(teamId, newestServerId(before)));
    else {
      dispatch(showUnread(id, Math.max(unreadCount, 1)));
      // The chat may have been read on another device while its messages were loading, so its unread state is loaded
      // again.
      dispatch(rereadRoomListFields(teamId, { unread: true }));
    }
  };

/**
 * Opens a chat at a message. Resolves to true when the messages have been loaded, and to false when loading them has
 * failed.
 */
export const openChatAt =
  (chatId: string, messageId: string, serverId = serverIdOfKey(messageId)): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const before = getState().chats.byId.get(chatId);
    const wasWhole = before && hasNewest(getState(), before);
    const wasWatched = isWindowWatched();
    const wasSelected = getState().navigation.selectedChatId === chatId;
    const wasBehindPanel = wasSelected && isConversationCovered(getState());
    try {
      dispatch(saveLastScrollTop());
      if (!wasSelected) dispatch(hideReadChat(LEAVE_MS));
      cancelHidingChat(chatId);
      dispatch(clearUnread(chatId, serverId));
      dispatch(showInChatList(chatId));
      dispatch(actions.selectChat(chatId));
      dispatch(uncoverConversation());
      // The composer can get the focus only after the panel that covers the conversation has closed.
      if (wasBehindPanel) afterPaint(focusOpenChat);
      const isReady = dispatch(selectChat(chatId, messageId, serverId, wasSelected));
      dispatch(actions.closeAllNavigationPanels());
      dispatch(openRoom(getState().chats.byId.get(chatId)?.teamId));
      const isLoaded = await isReady;
      const isOpen = getState().navigation.selectedChatId === chatId;
      // The chat's room has only just been created. Without a room, the chat couldn't be marked as read.
      if (before?.teamId === null && isOpen) dispatch(clearUnread(chatId, serverId));
      else if (before && !wasWhole) dispatch(settleUnread(before, wasWatched));
      return isLoaded;
    } catch (failure) {
      log.error('[navigation actions]: selectChatId : ', (failure as Error)?.message);
      return false;
    }
  };

export const selectChatId =
  (chatId: string, messageId = ''): AppThunk =>
  (dispatch, getState) => {
    const isOpen = getState().navigation.selectedChatId === chatId;
    void dispatch(openChatAt(chatId, messageId));
    // Only needed if the chat was already open. A newly opened chat focuses its composer itself.
    if (isOpen) focusOpenChat();
  };

/**
 * Called when the selected chat becomes visible again. Opens it at its first new message, unless something still covers
 * this chat, or the user was reading older messages.
 */
export const returnToChat = (): AppThunk => (dispatch, getState) => {
  const { selectedChatId } = getState().navigation;
  const chat = getState().chats.byId.get(selectedChatId);
  // A chat that the user has marked as unread isn't opened here, because this would mark it as read.
  const hasNews = Number(chat?.unreadCount) > 0 && !markedUnreadRooms.has(String(chat?.teamId));
  // Otherwise, users who are reading through many missed messages would skip the rest of them.
  const wasAtEnd = opensAtEnd(selectedChatId);
  if (hasNews && wasAtEnd && isRoomShown(getState(), selectedChatId)) dispatch(selectChatId(selectedChatId));
};
