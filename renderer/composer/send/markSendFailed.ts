import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { toLocalAttachment } from '../uploads/toLocalAttachment';
import { buildOptimisticCopy } from './buildOptimisticCopy';
import { failedMsgsAppendMsg } from './failedMessagesActions';
import { putBackLastMessage } from './lastMessageBefore';
import { removePendingMsg } from './pendingMessagesActions';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/** A message was not sent: it stays in its chat, with all that it takes to send it again. */
export const markSendFailed =
  (clientUuid: string, error: string): AppThunk =>
  (dispatch, getState) => {
    const { sendBar, messages } = getState();
    const send = sendBar.pendingSends[clientUuid];
    if (!send) return;
    const { chatId, optimisticId, args } = send;
    const copy = messages.byId.get(optimisticId);
    const failed = { isSendFailed: true, messageStatus: 'failed' } as const;
    // What had been uploaded may be gone from the server, and is of no use without the message.
    const attachments = (args.attachments ?? []).map(toLocalAttachment);
    dispatch(updateMessage({ id: optimisticId, ...failed, attachments, attachment: attachments[0] ?? {} }));
    dispatch({ type: types.TARNIS_MARK_SEND_FAILED, clientUuid, error });
    if (!chatId) return;
    const msgObj = buildOptimisticCopy(args, { clientUuid, createdAt: copy?.createdAt ?? Date.now() });
    const funcArgs = { ...args, retryClientUuid: clientUuid, retryOptimisticId: optimisticId };
    dispatch(removePendingMsg(chatId, optimisticId));
    dispatch(failedMsgsAppendMsg(chatId, { msgObj: { ...msgObj, ...failed }, funcArgs }));
    dispatch(putBackLastMessage(chatId, optimisticId));
  };
