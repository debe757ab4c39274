import { chatPanelDeleteMessages, updateChat } from '../../chats/lifecycle/chatUpdates';
import { findAndDeleteFailedMsgs } from '../../composer/send/failedMessagesActions';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { announce } from '../../realtime/featureHooks';
import { keysWith } from '../../realtime/messages/messageOrder';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Message } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { addMessages, deleteMessage } from '../store/messageUpdates';

type Id = string | number;

const removeHere =
  ({ id, chatId }: Message): AppThunk =>
  (dispatch) => {
    if (chatId) dispatch(chatPanelDeleteMessages(chatId, [id]));
    dispatch(deleteMessage(id));
  };

/** Puts a message back to where it stood; others may have come meanwhile. */
const putBack =
  (message: Message): AppThunk =>
  (dispatch, getState) => {
    dispatch(addMessages({ [message.id]: message }));
    const chat = getState().chats.byId.get(message.chatId);
    if (chat) dispatch(updateChat({ id: chat.id, messageIds: keysWith(getState(), chat, message) }));
  };

/** The message goes at once, and comes back when the server refuses. */
export const deleteMessageAsyncTarnis =
  ({ messageId, roomId }: { messageId: string; roomId: Id }): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const message = getState().messages.byId.get(messageId);
    if (!messageId || !roomId) return;
    if (!message?.serverId) {
      log.error(`[deleteMessageAsyncTarnis] no serverId for ${messageId}`);
      return;
    }
    const { serverId } = message;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(removeHere(message));
    try {
      await chatService.deleteMessage(getState().auth.sessionId, roomId, serverId);
    } catch (failure) {
      log.error('[messagePanel actions] deleteMessageAsyncTarnis : ', (failure as Error)?.message);
      if (!stillSignedIn()) return;
      const isGone = toServerRefusal(failure).code === 'message_not_found';
      if (!isGone) {
        dispatch(putBack(message));
        dispatch(handleCommonErr(failure, '[message panel deleteMessageAsyncTarnis]'));
        return;
      }
    }
    if (stillSignedIn())
      dispatch(announce('messageRemoved', { roomId, serverId, removed: message, parentThread: null }));
  };

/** Deletes what the person has selected, one message after the other. */
export const deleteMessagesAsync =
  (roomId: Id, keys: readonly string[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    for (const key of keys) {
      const message = getState().messages.byId.get(key);
      const isUnsent = message && !message.serverId && message.messageStatus !== 'sending';
      // The server has nothing to delete, but all that it takes to send the message again has to go.
      if (message?.chatId) dispatch(findAndDeleteFailedMsgs([key], message.chatId));
      if (isUnsent) dispatch(removeHere(message));
      else await dispatch(deleteMessageAsyncTarnis({ messageId: key, roomId }));
    }
  };
