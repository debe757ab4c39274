import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { toLocalAttachment } from '../uploads/toLocalAttachment';
import { restoreLastMessage } from './restoreLastMessage';
import { returnForResend } from './returnToComposer';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/**
 * Marks a message as failed. It stays in its chat with everything needed to send it again, but a thread reply returns
 * to its reply box. `reason` is the server's error message for the user.
 */
export const markSendFailed =
  (clientUuid: string, error: string, reason: string | null = null): AppThunk =>
  (dispatch, getState) => {
    const send = getState().sendBar.pendingSends[clientUuid];
    if (!send) return;
    const { chatId, optimisticId, args } = send;
    if (args.threadRootId) {
      // Threads don't show failed replies, so the reply goes back into the thread's reply box.
      dispatch(returnForResend(args, clientUuid, reason));
      dispatch({ type: types.TARNIS_REMOVE_PENDING_SEND, clientUuid });
      return;
    }
    dispatch({ type: types.TARNIS_MARK_SEND_FAILED, clientUuid, error, send });
    // Shows the local files again, because the uploaded copies may be deleted from the server.
    const attachments = (args.attachments ?? []).map(toLocalAttachment);
    const failed = { isSendFailed: true, messageStatus: 'failed' } as const;
    dispatch(updateMessage({ id: optimisticId, ...failed, attachments, attachment: attachments[0] ?? {} }));
    if (chatId) dispatch(restoreLastMessage(chatId, optimisticId));
  };
