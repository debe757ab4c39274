import type { AppThunk } from '../../foundation/store/store';
import { findAndDeleteFailedMsgs } from './findAndDeleteFailedMsgs';
import { giveBack } from './giveBack';

/** Puts a failed message back into the composer of its chat, with its files. False when the message has not failed. */
export const takeBackFailedMessage =
  (chatId: string, messageKey: string): AppThunk<boolean> =>
  (dispatch, getState) => {
    const entries = getState().failedMessages.failedMessagesChats[chatId];
    // If the message was found on the server meanwhile, it is no longer in the list of failed messages.
    const failed = entries?.find(({ msgObj }) => msgObj.id === messageKey);
    if (!failed) return false;
    dispatch(giveBack(failed.funcArgs, failed.funcArgs.retryClientUuid));
    dispatch(findAndDeleteFailedMsgs([messageKey], chatId));
    return true;
  };
