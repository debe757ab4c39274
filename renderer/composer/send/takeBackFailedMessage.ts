import type { AppThunk } from '../../foundation/store/store';
import { makeAttachmentPreview } from '../attachments/makeAttachmentPreview';
import { findAndDeleteFailedMsgs } from './failedMessagesActions';
import { giveBack } from './giveBack';

/** Puts a message that was not sent back into the composer of its chat, with its files. False when it isn't one. */
export const takeBackFailedMessage =
  (chatId: string, messageKey: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const find = () =>
      getState().failedMessages.failedMessagesChats[chatId]?.find(({ msgObj }) => msgObj.id === messageKey);
    const items = await Promise.all((find()?.funcArgs.attachments ?? []).map(makeAttachmentPreview));
    // It may have turned out to be sent.
    const failed = find();
    if (!failed) return false;
    dispatch(giveBack(failed.funcArgs, { clientUuid: failed.funcArgs.retryClientUuid, items }));
    dispatch(findAndDeleteFailedMsgs([messageKey], chatId));
    return true;
  };
