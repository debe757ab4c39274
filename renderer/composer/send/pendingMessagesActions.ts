import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import {
  appendPendingMessage,
  initPendingMessages,
  removeAllPendingMessages,
  removePendingMessage,
} from './pendingMessagesSlice';

const initPendingMsgs = (chatId: string) => initPendingMessages(chatId);

export const pendingMsgsAppendMsg =
  (chatId: string, msg: Message): AppThunk =>
  (dispatch, getState) => {
    if (!getState().pendingMessages[chatId]) dispatch(initPendingMessages(chatId));
    dispatch(appendPendingMessage({ chatId, msg }));
  };

export const removeAllPendingMsgs = (chatId: string) => removeAllPendingMessages(chatId);

export const removePendingMsg = (chatId: string, msgId: string) => removePendingMessage({ chatId, msgId });

const removePendingMsgs =
  (chatId: string, msgIds: readonly string[]): AppThunk =>
  (dispatch, getState) => {
    const held = new Set(getState().pendingMessages[chatId]?.map(({ id }) => id));
    for (const msgId of msgIds) if (held.has(msgId)) dispatch(removePendingMessage({ chatId, msgId }));
  };

export const pendingMessagesActions = {
  initPendingMsgs,
  pendingMsgsAppendMsg,
  removeAllPendingMsgs,
  removePendingMsg,
  removePendingMsgs,
};
