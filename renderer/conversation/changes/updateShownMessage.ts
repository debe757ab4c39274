import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { threadsActions } from '../../threads/threadsSlice';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { recordChange } from '../store/messageLoadOrder';
import { overwriteMessage } from '../store/messageUpdates';
import { withPending } from '../store/pendingChanges';
import { updatePreviewOf } from './updatePreviewOf';

/** Updates a message in its conversation, in the open thread and in the chat list. */
export const updateShownMessage =
  (roomId: number, serverId: number, fields: Partial<Message>): AppThunk =>
  (dispatch, getState) => {
    const stored = findMessageByServerId(getState(), roomId, serverId);
    if (stored) {
      dispatch(overwriteMessage({ ...fields, id: stored.id }));
      if (fields.message !== undefined) dispatch(updatePreviewOf(stored));
    }
    if (getState().threads.panel?.roomId !== roomId) return;
    recordChange(roomId, serverId);
    dispatch(threadsActions.messagePatched({ serverId, patch: fields }));
  };

/**
 * Shows the server's version of a message. The key and the chat of the message stay the same, because the response
 * doesn't contain them.
 */
export const showServerVersion = (roomId: number, serverId: number, message: Message): AppThunk => {
  const { id, chatId, teamId, isGroupChat, isDelivered, ...told } = message;
  return updateShownMessage(roomId, serverId, withPending(roomId, serverId, told));
};
