import { chatPanelDeleteMessages, updateChat } from '../../chats/lifecycle/chatUpdates';
import { serverIdOfKey } from '../../chats/store/messageKeys';
import { findAndDeleteFailedMsgs } from '../../composer/send/findAndDeleteFailedMsgs';
import { log } from '../../foundation/log/log';
import { inOrder } from '../../foundation/session/inOrder';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { announce } from '../../realtime/featureHooks';
import { keysWith } from '../../realtime/messages/messageOrder';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Message } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { sendUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { addMessages, deleteMessage, messageGone } from '../store/messageUpdates';
import { recordOwnDeletion, takeOwnDeletion } from '../store/ownDeletions';
import { changesOf } from './changeMessage';
import { lookUpMessage, reloadMessage } from './reloadMessage';
import { saveUntilConfirmed } from './savedChanges';

type Id = string | number;

const TAG = '[message panel deleteMessageAsyncTarnis]';

const removeHere =
  ({ id, chatId }: Message): AppThunk =>
  (dispatch) => {
    if (chatId) dispatch(chatPanelDeleteMessages(chatId, [id]));
    dispatch(deleteMessage(id));
  };

/** Shows a message again in its old position, because its deletion has failed. */
const restoreMessage =
  (message: Message): AppThunk =>
  (dispatch, getState) => {
    dispatch(addMessages({ [message.id]: message }));
    const chat = getState().chats.byId.get(message.chatId);
    if (chat) dispatch(updateChat({ id: chat.id, messageIds: keysWith(getState(), chat, message) }));
  };

const deleteOnce =
  (roomId: number, serverId: number, removed: Message | null): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    recordOwnDeletion(roomId, serverId, removed);
    const isTaken = async () => (await dispatch(lookUpMessage(roomId, serverId))) === null;
    const send = () => chatService.deleteMessage(getState().auth.sessionId, roomId, serverId);
    const sendNow = () => inOrder(changesOf(roomId, serverId), () => sendUntilKnown({ tag: TAG, send, isTaken }));
    try {
      await inOrder(`deletions in ${roomId}`, sendNow);
    } catch (failure) {
      if (!stillSignedIn()) return false;
      if (toServerRefusal(failure).code !== 'message_not_found') {
        // The request has failed, but a push event has reported that the message was deleted anyway, for example by
        // another user. So no error is shown.
        if (takeOwnDeletion(roomId, serverId) === undefined) return true;
        showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
        dispatch(handleCommonErr(failure, TAG));
        return false;
      }
    }
    if (!stillSignedIn() || takeOwnDeletion(roomId, serverId) === undefined) return true;
    const loaded = findMessageByServerId(getState(), roomId, serverId);
    if (loaded) dispatch(removeHere(loaded));
    else dispatch(messageGone(roomId, serverId));
    dispatch(announce('messageRemoved', { roomId, serverId, removed, parentThread: null, isOwn: true }));
    return true;
  };

/**
 * Deletes a message on the server, and informs other features. Resolves to true when the server no longer has the
 * message.
 */
export const deleteOnServer = (roomId: number, serverId: number, removed: Message | null) =>
  saveUntilConfirmed({ roomId, serverId, body: null, before: [] }, deleteOnce(roomId, serverId, removed));

/** Deletes a message, which disappears at once. If the server rejects the deletion, the message appears again. */
export const deleteMessageAsyncTarnis =
  ({ messageId, roomId }: { messageId: string; roomId: Id }): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!messageId || !roomId) return;
    const message = getState().messages.byId.get(messageId);
    // The message may have been unloaded since the user selected it. Its key still contains the server ID.
    const serverId = message ? message.serverId : serverIdOfKey(messageId);
    if (!serverId) {
      log.error(`[deleteMessageAsyncTarnis] no serverId for ${messageId}`);
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    if (message) dispatch(removeHere(message));
    const isGone = await dispatch(deleteOnServer(Number(roomId), serverId, message ?? null));
    if (isGone || !message || !stillSignedIn()) return;
    dispatch(restoreMessage(message));
    // The deletion has failed. The message may have changed in the meantime, so it is loaded again.
    await dispatch(reloadMessage(Number(roomId), serverId));
  };

export const deleteMessagesAsync =
  (roomId: Id, keys: readonly string[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const deletions = keys.map((key) => {
      const message = getState().messages.byId.get(key);
      const isUnsent = message && !message.serverId && message.messageStatus !== 'sending';
      // A failed message is also saved so that it can be sent again. This copy must be deleted too.
      if (message?.chatId) dispatch(findAndDeleteFailedMsgs([key], message.chatId));
      return isUnsent ? dispatch(removeHere(message)) : dispatch(deleteMessageAsyncTarnis({ messageId: key, roomId }));
    });
    await Promise.all(deletions);
  };
