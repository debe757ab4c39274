import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { updateChat } from '../lifecycle/chatUpdates';
import { isRead } from '../store/unreadRules';

const leaving = (chatId: string) => `leave ${chatId}`;

/**
 * Called when the user leaves a chat. Removes the chat from the list if it has been read and only unread chats are
 * shown.
 */
export const hideReadChat =
  (afterMs = 0): AppThunk =>
  (dispatch, getState) => {
    const chatId = getState().navigation.selectedChatId;
    const isDone = () => {
      const { byId, isShowOnlyUnreadChats } = getState().chats;
      const chat = byId.get(chatId);
      return isShowOnlyUnreadChats && chat?.isShowChat === true && isRead(chat);
    };
    // Checks the chat again after the delay, because a new message can have arrived.
    const hide = () => isDone() && dispatch(updateChat({ id: chatId, isShowChat: false }));
    if (isDone()) startSessionTimer(leaving(chatId), afterMs, hide);
  };

/** Cancels `hideReadChat`, because the user has opened the chat again. */
export const cancelHidingChat = (chatId: string): void => stopSessionTimer(leaving(chatId));
