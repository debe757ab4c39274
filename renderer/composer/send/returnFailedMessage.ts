import type { AppThunk } from '../../foundation/store/store';
import { findAndDeleteFailedMsgs } from './findAndDeleteFailedMsgs';
import { returnForResend } from './returnToComposer';

/** Puts a failed message back into the composer of its chat, with its files. False when the message has not failed. */
export const returnFailedMessage =
  (chatId: string, messageKey: string): AppThunk<boolean> =>
  (dispatch, getState) => {
    const entries = getState().failedMessages.failedMessagesChats[chatId];
    // If the message was found on the server meanwhile, it is no longer in the list of failed messages.
    const failed = entries?.find(({ msgObj }) => msgObj.id === messageKey);
    if (!failed) return false;
    dispatch(returnForResend(failed.funcArgs, failed.funcArgs.retryClientUuid));
    dispatch(findAndDeleteFailedMsgs([messageKey], chatId));
    return true;
  };
