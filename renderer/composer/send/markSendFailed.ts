import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { makeAttachmentPreview } from '../attachments/makeAttachmentPreview';
import { toLocalAttachment } from '../uploads/toLocalAttachment';
import { buildOptimisticCopy } from './buildOptimisticCopy';
import { failedMsgsAppendMsg } from './failedMessagesActions';
import { giveBack } from './giveBack';
import { putBackLastMessage } from './lastMessageBefore';
import { removePendingMsg } from './pendingMessagesActions';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/** A thread keeps no failed replies: they go back into its box. */
const returnReply =
  (clientUuid: string, reason: string | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const find = () => getState().sendBar.pendingSends[clientUuid];
    const items = await Promise.all((find()?.args.attachments ?? []).map(makeAttachmentPreview));
    // It may have turned out to be sent.
    const send = find();
    if (send?.status !== 'failed') return;
    dispatch(giveBack(send.args, { clientUuid, items, reason }));
    dispatch({ type: types.TARNIS_REMOVE_PENDING_SEND, clientUuid });
  };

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
      void dispatch(returnReply(clientUuid, reason));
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
    dispatch(removePendingMsg(chatId, optimisticId));
    dispatch(failedMsgsAppendMsg(chatId, { msgObj: { ...msgObj, ...failed }, funcArgs }));
    dispatch(putBackLastMessage(chatId, optimisticId));
  };
