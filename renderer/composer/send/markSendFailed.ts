import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { toLocalAttachment } from '../uploads/toLocalAttachment';
import { buildOptimisticCopy } from './buildOptimisticCopy';
import { failedMessagesActions } from './failedMessagesActions';
import { giveBack } from './giveBack';
import { putBackLastMessage } from './lastMessageBefore';
import { pendingMessagesActions } from './pendingMessagesActions';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/**
 * A message was not sent: it stays in its chat, with all that it takes to send it again. `reason` is what the server said
 * to the person.
 */
export const markSendFailed =
  (clientUuid: string, error: string, reason: string | null = null): AppThunk =>
  (dispatch, getState) => {
    const { sendBar, messages } = getState();
    const send = sendBar.pendingSends[clientUuid];
    if (!send) return;
    const { chatId, optimisticId, args } = send;
    dispatch({ type: types.TARNIS_MARK_SEND_FAILED, clientUuid, error });
    if (args.threadRootId) {
      // A thread keeps no failed replies: they go back into its box.
      dispatch(giveBack(args, clientUuid, reason));
      dispatch({ type: types.TARNIS_REMOVE_PENDING_SEND, clientUuid });
      return;
    }
    const copy = messages.byId.get(optimisticId);
    const failed = { isSendFailed: true, messageStatus: 'failed' } as const;
    // What had been uploaded may be gone from the server, and is of no use without the message.
    const attachments = (args.attachments ?? []).map(toLocalAttachment);
    dispatch(updateMessage({ id: optimisticId, ...failed, attachments, attachment: attachments[0] ?? {} }));
    if (!chatId) return;
    const msgObj = buildOptimisticCopy(args, { clientUuid, createdAt: copy?.createdAt ?? Date.now() });
    const funcArgs = { ...args, retryClientUuid: clientUuid, retryOptimisticId: optimisticId };
    dispatch(pendingMessagesActions.removePendingMsg(chatId, optimisticId));
    dispatch(failedMessagesActions.failedMsgsAppendMsg(chatId, { msgObj: { ...msgObj, ...failed }, funcArgs }));
    dispatch(putBackLastMessage(chatId, optimisticId));
  };
