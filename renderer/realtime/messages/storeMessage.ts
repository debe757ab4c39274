import {
  addMessages,
  messagePanelReplaceMessageId,
  updateMessage,
} from '../../conversation/operations/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { filledTextOrNull, isPayload, type Payload } from '../../server/chatAdapters/valueRules';
import { fillAttachmentUrls, findPendingCopy, keepBody } from './pendingCopies';
import { putInPlace, showMessage } from './showMessage';

const clientUuidOf = ({ client_uuid: uuid, message }: Payload): string | null =>
  filledTextOrNull(uuid) ?? (isPayload(message) ? filledTextOrNull(message.client_uuid) : null);

/**
 * Stores an arrived message: over the copy that the person's own sending left here, over an earlier arrival of it, or as
 * new, which is what it tells.
 */
export const storeMessage =
  (chat: Chat, arrived: Message, payload: Payload): AppThunk<boolean> =>
  (dispatch, getState) => {
    const clientUuid = clientUuidOf(payload);
    const copyKey = findPendingCopy(getState(), clientUuid, arrived);
    const { byId } = getState().messages;
    const copy = byId.get(copyKey) ?? byId.get(arrived.id);
    const { id } = arrived;
    if (!copy) {
      const stored = { ...arrived, clientUuid, messageStatus: 'sent', isDelivered: true } as const;
      dispatch(addMessages({ [id]: stored }));
      dispatch(showMessage(chat, stored));
      return true;
    }

    const filled = fillAttachmentUrls(arrived, copy);
    const record = payload.body_omitted === true ? keepBody(filled, copy) : filled;
    if (copy.id !== id) {
      dispatch(
        messagePanelReplaceMessageId({ oldMessageId: copy.id, newMessageId: id, newCreatedAt: arrived.createdAt }),
      );
    }
    dispatch(updateMessage({ ...record, messageStatus: 'sent', isDelivered: true, ...(copyKey && { isSendFailed: false }) }));
    if (copyKey) {
      dispatch(putInPlace(chat.id, record));
      if (clientUuid) dispatch({ type: 'TARNIS_MARK_SEND_SENT', clientUuid });
    }
    return false;
  };
