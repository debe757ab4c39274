/*
 * Gathers the ways to change a chat's pending messages in one object, packing separate arguments
 * into the payload that the slice takes.
 */
import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import {
  appendPendingMessage,
  initPendingMessages,
  removeAllPendingMessages,
  removePendingMessage,
} from './pendingMessagesSlice';

export const pendingMessagesActions = {
  initPendingMsgs: (chatId: string) => initPendingMessages(chatId),
  pendingMsgsAppendMsg: (chatId: string, msg: Message) => appendPendingMessage({ chatId, msg }),
  removeAllPendingMsgs: (chatId: string) => removeAllPendingMessages(chatId),
  removePendingMsg: (chatId: string, msgId: string) => removePendingMessage({ chatId, msgId }),
  removePendingMsgs:
    (chatId: string, msgIds: readonly string[]): AppThunk =>
    (dispatch, getState) => {
      // Goes through the list as it was at the start, so the removals don't disturb the loop. IDs
      // that aren't pending cause no dispatch.
      for (const { id } of getState().pendingMessages[chatId] ?? []) {
        if (msgIds.includes(id)) dispatch(removePendingMessage({ chatId, msgId: id }));
      }
    },
};
