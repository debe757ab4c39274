import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { toLocalAttachment } from '../uploads/toLocalAttachment';
import { giveBack } from './giveBack';
import { putBackLastMessage } from './lastMessageBefore';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/**
 * A message was not sent: it stays in its chat, with all that it takes to send it again. `reason` is what the server said
 * to the person.
 */
export const markSendFailed =
  (clientUuid: string, error: string, reason: string | null = null): AppThunk =>
  (dispatch, getState) => {
    const send = getState().sendBar.pendingSends[clientUuid];
    if (!send) return;
    const { chatId, optimisticId, args } = send;
    if (args.threadRootId) {
      // A thread keeps no failed replies: they go back into its box.
      dispatch(giveBack(args, clientUuid, reason));
      dispatch({ type: types.TARNIS_REMOVE_PENDING_SEND, clientUuid });
      return;
    }
    dispatch({ type: types.TARNIS_MARK_SEND_FAILED, clientUuid, error, send });
    // What had been uploaded may be gone from the server, and is of no use without the message.
    const attachments = (args.attachments ?? []).map(toLocalAttachment);
    const failed = { isSendFailed: true, messageStatus: 'failed' } as const;
    dispatch(updateMessage({ id: optimisticId, ...failed, attachments, attachment: attachments[0] ?? {} }));
    if (chatId) dispatch(putBackLastMessage(chatId, optimisticId));
  };
