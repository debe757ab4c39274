import { chatPanelDeleteMessages } from '../../chats/lifecycle/chatUpdates';
import {
  addMessages,
  deleteMessage,
  messagePanelReplaceMessageId,
  updateMessage,
} from '../../conversation/store/messageUpdates';
import { updateChatHistoryCahceIndexDb } from '../../foundation/database/historyCacheWriters';
import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { filledTextOrNull, isPayload, type Payload } from '../../server/chatAdapters/valueRules';
import { fillAttachmentUrls, findPendingCopy, restoreOmittedBody, withLaterChanges } from './pendingCopies';
import { replaceLastMessage } from './updateChatRow';

const clientUuidOf = ({ client_uuid: uuid, message }: Payload): string | null =>
  filledTextOrNull(uuid) ?? (isPayload(message) ? filledTextOrNull(message.client_uuid) : null);

/** Says whether an arrived message is new, was sent from this device, or was already stored. */
export type ArrivalKind = 'new' | 'sent' | 'known';

export const storeMessage =
  (arrived: Message, payload: Payload): AppThunk<ArrivalKind> =>
  (dispatch, getState) => {
    const { id, chatId, createdAt } = arrived;
    const clientUuid = clientUuidOf(payload);
    const copyKey = findPendingCopy(getState(), clientUuid, arrived);
    const { byId } = getState().messages;
    const copy = byId.get(copyKey) ?? byId.get(id);
    if (!copy) {
      const message = { ...arrived, clientUuid, messageStatus: 'sent', isDelivered: true } as const;
      dispatch(addMessages({ [id]: message }));
      const chat = getState().chats.byId.get(chatId);
      // The message is saved in the local history only if no earlier messages are missing there, because the history
      // must not have gaps.
      const isNext = chat && !chat.isDirty && !chat.isBottomScroll;
      if (isNext) dispatch(updateChatHistoryCahceIndexDb(chat.id, [message], true));
      return 'new';
    }

    if (copy.id !== id) {
      dispatch(messagePanelReplaceMessageId({ oldMessageId: copy.id, newMessageId: id, newCreatedAt: createdAt }));
    }
    const filled = fillAttachmentUrls(arrived, copy);
    const whole = payload.body_omitted === true ? restoreOmittedBody(filled, copy) : filled;
    const message = copy.id === id ? withLaterChanges(whole, copy) : whole;
    dispatch(updateMessage({ ...message, messageStatus: 'sent', isDelivered: true, isSendFailed: false }, true));
    if (!copyKey) return 'known';
    if (clientUuid) dispatch({ type: 'TARNIS_MARK_SEND_SENT', clientUuid });
    // The event can arrive on two push channels. The second one changes nothing.
    return copy.id === id ? 'known' : 'sent';
  };

/** Removes the temporary copy of a sent message. Called if the message was deleted before its event arrived. */
export const removeSentCopy =
  (payload: Payload): AppThunk =>
  (dispatch, getState) => {
    const { messages, sendBar } = getState();
    const clientUuid = clientUuidOf(payload);
    const copy = messages.byId.get(sendBar?.pendingSends?.[clientUuid ?? '']?.optimisticId);
    if (!copy?.chatId) return;
    dispatch(chatPanelDeleteMessages(copy.chatId, [copy.id]));
    dispatch(deleteMessage(copy.id));
    dispatch(replaceLastMessage(copy));
    dispatch({ type: 'TARNIS_MARK_SEND_SENT', clientUuid });
  };
