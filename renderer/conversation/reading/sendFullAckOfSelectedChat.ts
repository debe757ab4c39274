import { showRead } from '../../chats/store/unreadState';
import type { AppThunk } from '../../foundation/store/store';
import { isRoomShown } from '../../notifications/notificationState';

/** The person is back at the window, with a chat before their eyes. */
export const sendFullAckOfSelectedChat = (): AppThunk => (dispatch, getState) => {
  const chat = getState().chats.byId.get(getState().navigation.selectedChatId);
  if (!chat || !isRoomShown(getState(), chat.id)) return;
  if (chat.hasImportantMessages && chat.unreadCount > 0 && chat.isUnread) dispatch(showRead(chat.id));
};
