/*
 * Gathers the ways to change a chat's failed messages in one object, packing separate arguments
 * into the single payload that the slice takes; findAndDeleteFailedMsgs is a thunk that also
 * deletes the messages themselves.
 */
import {
  appendFailedMessage,
  type FailedMessage,
  initFailedMessages,
  removeAllFailedMessages,
  removeFailedMessage,
} from './failedMessagesSlice';
import { findAndDeleteFailedMsgs } from './findAndDeleteFailedMsgs';

export const failedMessagesActions = {
  initFailedMsgs: (chatId: string) => initFailedMessages(chatId),
  failedMsgsAppendMsg: (chatId: string, msg: FailedMessage) => appendFailedMessage({ chatId, msg }),
  removeAllFailedMsgs: (chatId: string) => removeAllFailedMessages(chatId),
  removeFailedMsg: (chatId: string, msgId: string) => removeFailedMessage({ chatId, msgId }),
  findAndDeleteFailedMsgs,
};
