import { startSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { updateChat } from '../lifecycle/chatUpdates';
import { hasAckableMessages } from '../store/importantAcks';

/** The person moves on from the open chat: while only unread chats show, one that has been read leaves the list. */
export const hideReadChat =
  (afterMs = 0): AppThunk =>
  (dispatch, getState) => {
    const { chats, navigation } = getState();
    const { byId, isShowOnlyUnreadChats } = chats;
    const chatId = navigation.selectedChatId;
    const chat = byId.get(chatId);
    if (!isShowOnlyUnreadChats || !chat?.isFullAckReceived || !chat.isShowChat || hasAckableMessages(chat)) return;
    startSessionTimer(`leave ${chatId}`, afterMs, () => dispatch(updateChat({ id: chatId, isShowChat: false })));
  };
