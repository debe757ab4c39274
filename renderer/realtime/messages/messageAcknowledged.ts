/*
 * Records that somebody has acknowledged a message. Other features are told first, whether or not
 * the message is in the store; then the stored message gets the new counts and times. Only an
 * acknowledgement by the signed-in user goes further: it updates the chat's pending
 * acknowledgements and, for a read receipt, loads the text that was hidden until now.
 */
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { importantMessageAcked, readReceiptAcked } from '../../chats/store/importantAcks';
import { hasAckableMessages } from '../../chats/store/unreadRules';
import { findMessageByServerId } from '../../conversation/store/findMessageByServerId';
import { updateMessage } from '../../conversation/store/messageUpdates';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { numberOrNull, type Payload, timeOrNull } from '../../server/chatAdapters/valueRules';
import { readOneMessage } from '../../server/chatService/messages';
import { announce } from '../featureHooks';
import { rereadRoomListFields } from '../rooms/refreshRoom';
import { safely } from '../safely';
import { addressOf } from './messageChanges';

function ackTimeOf(value: unknown): number | null {
  // Tries the value as a number first and passes it on unchanged if that gives null. Zero and
  // negative times count as missing.
  const time = timeOrNull(numberOrNull(value) ?? value);
  return time && time > 0 ? time : null;
}

/**
 * Loads the text of a message whose sender has asked for a read receipt. The server hides this text until the user has
 * acknowledged the message.
 */
const loadRevealedBody =
  ({ id, serverId, isGroupChat, chatId }: Message, teamId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    if (!sessionId || !serverId) return;
    // Created before the request, so that a response arriving after the session has ended is not
    // written to the store.
    const stillSignedIn = whileSignedIn(getState);
    try {
      const revealed = toMessage(await readOneMessage(sessionId, teamId, serverId), { teamId, isGroupChat, chatId });
      // `id` comes after the spread, so the update goes to the message already in the store,
      // whatever key the newly converted one has.
      if (revealed && stillSignedIn()) dispatch(updateMessage({ ...revealed, id, markAsAcked: true }));
    } catch (failure) {
      log.warn('[tarnisRealtime/messageAcknowledged] revealed-body refetch failed', failure);
    }
  };

export const messageAcknowledged = safely('messageAcknowledged', (payload: Payload): AppThunk => {
  return (dispatch, getState) => {
    const address = addressOf(payload);
    if (!address) return;
    const { roomId, serverId } = address;
    const { currentUserId } = getState().auth;
    // Without the null check, a missing user ID on both sides would compare as equal text and
    // count as the user's own acknowledgement.
    const isBySelf = payload.user_id != null && String(payload.user_id) === String(currentUserId);
    dispatch(announce('messageAcknowledged', { roomId, serverId, isBySelf }));

    const stored = findMessageByServerId(getState(), roomId, serverId);
    if (!stored) {
      // There is no message to update, so the room's fields are read again, but only if the user
      // acknowledged it and the chat still has messages to acknowledge.
      const isAwaited = hasAckableMessages(findChatByRoomId(getState(), roomId));
      if (isBySelf && isAwaited) dispatch(rereadRoomListFields(roomId, { important: true }));
      return;
    }
    const participants = numberOrNull(payload.workflow_participants_count);
    const eligible = numberOrNull(payload.ack_eligible_count);
    const ackedAt = ackTimeOf(payload.acknowledged_at);
    // Missing counts and times are left out and keep their stored values. `lastAckAt` never moves
    // back when events arrive out of order: with 2000 stored and 1500 in the event it stays 2000,
    // while the user's own `msgAckAt` becomes 1500.
    dispatch(
      updateMessage({
        id: stored.id,
        ...(participants !== null && { workflowParticipantsCount: participants }),
        ...(eligible !== null && { ackEligibleCount: eligible }),
        ...(ackedAt && { lastAckAt: Math.max(ackedAt, stored.lastAckAt ?? 0) }),
        ...(isBySelf && { markAsAcked: true, ...(ackedAt && { msgAckAt: ackedAt }) }),
      }),
    );
    if (!isBySelf) return;
    const isOwn = String(stored.userId) === String(currentUserId);
    // The sender can already see the text, so own messages are excluded. The room ID is passed as
    // the `teamId` of the request.
    if (stored.isReadReceipt && !isOwn) {
      dispatch(readReceiptAcked({ roomId, messageId: serverId }));
      dispatch(loadRevealedBody(stored, roomId));
    }
    // Separate from the branch above, because a message can be both important and a read receipt.
    if (stored.isImportant) dispatch(importantMessageAcked({ roomId, messageId: serverId }));
  };
});
