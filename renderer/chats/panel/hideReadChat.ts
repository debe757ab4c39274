import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { updateChat } from '../lifecycle/chatUpdates';
import { isRead } from '../store/unreadRules';

const leaving = (chatId: string) => `leave ${chatId}`;

/**
 * Called when the user leaves the open chat. Removes it from the list if it has been read and only unread chats are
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
    // Checks again, because a new message may have arrived meanwhile.
    const hide = () => isDone() && dispatch(updateChat({ id: chatId, isShowChat: false }));
    if (isDone()) startSessionTimer(leaving(chatId), afterMs, hide);
  };

/** Cancels `hideReadChat` for a chat that the user has opened again. */
export const keepChatListed = (chatId: string): void => stopSessionTimer(leaving(chatId));
