import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { updateChat } from '../lifecycle/chatUpdates';
import { isRead } from '../store/unreadRules';

const leaving = (chatId: string) => `leave ${chatId}`;

/** The person moves on from the open chat: while only unread chats show, one that has been read leaves the list. */
export const hideReadChat =
  (afterMs = 0): AppThunk =>
  (dispatch, getState) => {
    const chatId = getState().navigation.selectedChatId;
    const isDone = () => {
      const { byId, isShowOnlyUnreadChats } = getState().chats;
      const chat = byId.get(chatId);
      return isShowOnlyUnreadChats && chat?.isShowChat === true && isRead(chat);
    };
    // Something new may have come into the chat by then.
    const hide = () => isDone() && dispatch(updateChat({ id: chatId, isShowChat: false }));
    if (isDone()) startSessionTimer(leaving(chatId), afterMs, hide);
  };

/** The person is back in the chat before it has left. */
export const keepChatListed = (chatId: string): void => stopSessionTimer(leaving(chatId));
