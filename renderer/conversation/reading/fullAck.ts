import { chatActionTypes } from '../../chats/store/chatActionTypes';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { isRoomShown } from '../../notifications/notificationState';

type Room = string | number | null | undefined;

/** These two change nothing in the store; the log of actions tells of them. */
export const sendHalfAckMessage = () => ({ type: chatActionTypes.SEND_HALF_ACK_MESSAGE });

export const sendFullAckMessage =
  (roomId: Room): AppThunk =>
  (dispatch, getState) => {
    const isReceived = findChatByRoomId(getState(), roomId)?.isFullAckReceived;
    const { areChatsDirty } = getState().chats;
    log.info('[ChatPanel/readAck] sendFullAckMessage', { isFullAckReceived: isReceived, areChatsDirty });
    if (!isReceived || areChatsDirty) dispatch({ type: chatActionTypes.SEND_FULL_ACK_MESSAGE });
  };

/** The person is back at the window, with a chat before their eyes. Its list marks as read what they see of it. */
export const sendFullAckOfSelectedChat = (): AppThunk => (dispatch, getState) => {
  const chat = getState().chats.byId.get(getState().navigation.selectedChatId);
  if (!chat || !isRoomShown(getState(), chat.id) || isPageCovered()) return;
  log.info('calling sendFullAckMessage from sendFullAckOfSelectedChat');
  dispatch(sendFullAckMessage(chat.teamId));
};
