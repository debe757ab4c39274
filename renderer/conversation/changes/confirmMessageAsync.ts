/*
 * Sends the confirmation of one message through `repeatUntilKnown`, then records it under the room
 * and server ID, so nothing has to be loaded for it. If the response contains the message itself,
 * that version is applied as a second step. A failure leaves the store unchanged and reaches the
 * caller.
 */
import { importantMessageAcked, readReceiptAcked } from '../../chats/store/importantAcks';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { chatService } from '../../server/chatService/chatService';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import { applyAcknowledgedMessage } from './acknowledgeMessageAsync';

type Id = string | number;

/** Confirms a message to its sender, even if the message isn't loaded. Rejects when this fails. */
export const confirmMessageAsync =
  (roomId: Id, serverId: Id, { isImportant = true } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    const stillSignedIn = whileSignedIn(getState);
    const send = async () => requireResponse(await chatService.acknowledgeMessage(sessionId, roomId, serverId));
    const { message } = await repeatUntilKnown({ tag: '[confirmMessageAsync]', send });
    // The user may have signed out while waiting, and the result must not enter another session's
    // state.
    if (!stillSignedIn()) return;
    dispatch((isImportant ? importantMessageAcked : readReceiptAcked)({ roomId, messageId: serverId }));
    if (message) dispatch(applyAcknowledgedMessage({ roomId, serverMessage: message }));
  };
