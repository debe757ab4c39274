import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { updateChat } from '../lifecycle/chatUpdates';
import { isRead } from '../store/unreadRules';

const leaving = (chatId: string) => `leave ${chatId}`;

/**
 * Called when the user leaves a chat. If only unread chats are shown and this one has been read, it disappears from the
 * list.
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
    // Checks again after the delay, because a new message may have arrived.
    const hide = () => isDone() && dispatch(updateChat({ id: chatId, isShowChat: false }));
    if (isDone()) startSessionTimer(leaving(chatId), afterMs, hide);
  };

/** Cancels `hideReadChat`, because the user has opened the chat again. */
export const keepChatListed = (chatId: string): void => stopSessionTimer(leaving(chatId));
