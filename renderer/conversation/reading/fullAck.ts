import { chatActionTypes } from '../../chats/store/chatActionTypes';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { isRoomShown } from '../../notifications/notificationState';

type Room = string | number | null | undefined;

/**
 * The actions `SEND_HALF_ACK_MESSAGE` and `SEND_FULL_ACK_MESSAGE` don't change the store. They only appear in the log.
 */
export const sendHalfAckMessage = () => ({ type: chatActionTypes.SEND_HALF_ACK_MESSAGE });

export const sendFullAckMessage =
  (roomId: Room): AppThunk =>
  (dispatch, getState) => {
    const isReceived = findChatByRoomId(getState(), roomId)?.isFullAckReceived;
    const { areChatsDirty } = getState().chats;
    log.info('[ChatPanel/readAck] sendFullAckMessage', { isFullAckReceived: isReceived, areChatsDirty });
    if (!isReceived || areChatsDirty) dispatch({ type: chatActionTypes.SEND_FULL_ACK_MESSAGE });
  };

/**
 * Called when the user returns to the window. Only writes to the log, because the message list itself marks visible
 * messages as read.
 */
export const sendFullAckOfSelectedChat = (): AppThunk => (dispatch, getState) => {
  const chat = getState().chats.byId.get(getState().navigation.selectedChatId);
  if (!chat || !isRoomShown(getState(), chat.id) || isPageCovered()) return;
  log.info('calling sendFullAckMessage from sendFullAckOfSelectedChat');
  dispatch(sendFullAckMessage(chat.teamId));
};
