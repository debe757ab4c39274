/*
 * Picks the given IDs out of a chat's failed messages and removes each from the send state, the
 * chat and the message store. IDs that aren't in the failed list are ignored.
 */
import { chatPanelDeleteMessages } from '../../chats/lifecycle/chatUpdates';
import { deleteMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/** Deletes failed messages from a chat. The server doesn't have them, so no request is needed. */
export const findAndDeleteFailedMsgs =
  (msgIds: readonly string[], chatId: string): AppThunk =>
  (dispatch, getState) => {
    // Read once before the loop, because the first dispatch for a message already takes its entry
    // out of the failed list.
    const entries = getState().failedMessages.failedMessagesChats[chatId] ?? [];
    for (const { msgObj, funcArgs } of entries) {
      const { id } = msgObj;
      if (!msgIds.includes(id)) continue;
      dispatch({ type: types.TARNIS_REMOVE_PENDING_SEND, clientUuid: funcArgs.retryClientUuid });
      dispatch(chatPanelDeleteMessages(chatId, [id]));
      dispatch(deleteMessage(id));
    }
  };
