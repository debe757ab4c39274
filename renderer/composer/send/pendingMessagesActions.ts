import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import {
  appendPendingMessage,
  initPendingMessages,
  removeAllPendingMessages,
  removePendingMessage,
} from './pendingMessagesSlice';

export const pendingMsgsAppendMsg =
  (chatId: string, msg: Message): AppThunk =>
  (dispatch, getState) => {
    if (!getState().pendingMessages[chatId]) dispatch(initPendingMessages(chatId));
    dispatch(appendPendingMessage({ chatId, msg }));
  };

export const removeAllPendingMsgs = (chatId: string) => removeAllPendingMessages(chatId);

export const removePendingMsg = (chatId: string, msgId: string) => removePendingMessage({ chatId, msgId });
