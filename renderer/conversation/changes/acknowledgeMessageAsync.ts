/*
 * Confirms a message on the server and brings the result into the store. The confirmation goes
 * through `changeMessage`, which shows it at once and reverts it if it is refused. Once it is
 * accepted, the lists of open confirmations are told, and the server's version of the message
 * replaces the local one. The time and the counts from the response are written last, on top of
 * that version.
 */
import { importantMessageAcked, readReceiptAcked } from '../../chats/store/importantAcks';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { isPayload, timeOrNull } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { updateMessage } from '../store/messageUpdates';
import { changeMessage } from './changeMessage';
import { reloadMessage } from './reloadMessage';
import { updatePreviewOf } from './updatePreviewOf';

/**
 * Shows the server's version of a message that the user has confirmed. The text of the message may have been hidden
 * until then.
 */
export const applyAcknowledgedMessage =
  ({ roomId, serverMessage }: { roomId: string | number; serverMessage: unknown }): AppThunk =>
  (dispatch, getState) => {
    if (!isPayload(serverMessage) || typeof serverMessage.id !== 'number') return;
    const stored = findMessageByServerId(getState(), roomId, serverMessage.id);
    if (!stored) return;
    // The local ID is kept, so that the update reaches the stored message even if the converted
    // one has another ID.
    const { id, chatId, isGroupChat } = stored;
    const message = toMessage(serverMessage, { teamId: roomId, isGroupChat, chatId });
    dispatch(updateMessage({ ...message, id, markAsAcked: true }));
    dispatch(updatePreviewOf(stored));
  };

/** Confirms an important message, or one whose sender has requested a read receipt. */
export const acknowledgeMessageAsync =
  ({ messageId: id, roomId }: { messageId: string; roomId: string | number }): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stored = getState().messages.byId.get(id);
    // Also ends a repeated call, because the confirmation is shown before the server has answered.
    if (!stored || !roomId || stored.markAsAcked) return;
    const { serverId, isImportant } = stored;
    if (!serverId) {
      log.error(`[acknowledgeMessageAsync] no serverId for ${id}`);
      return;
    }
    const now = Date.now();
    // `changeMessage` returns only whether the change was accepted, so `send` puts the response
    // here. It stays undefined if the response was lost but a check found the confirmation on the
    // server.
    let response: Awaited<ReturnType<typeof chatService.acknowledgeMessage>>;
    const isTaken = await dispatch(
      changeMessage({
        roomId: Number(roomId),
        serverId,
        tag: '[message panel acknowledgeMessageAsync]',
        // A version that is already confirmed keeps its own time.
        apply: (told) => (told.markAsAcked ? {} : { markAsAcked: true, msgAckAt: now }),
        send: async () => {
          // The session ID is read when the request is sent, which can be later than the call if
          // other changes to the message are queued.
          response = await chatService.acknowledgeMessage(getState().auth.sessionId, roomId, serverId);
        },
        isIn: ({ markAsAcked }) => markAsAcked === true,
      }),
    );
    if (!isTaken) return;
    // The acknowledgement actions take the server's ID, unlike the `messageId` parameter of this
    // function, which is the local one.
    dispatch((isImportant ? importantMessageAcked : readReceiptAcked)({ roomId, messageId: serverId }));
    // Confirming a message can reveal its hidden text. If the response with this text was lost, the message is loaded
    // again.
    if (!response) {
      await dispatch(reloadMessage(Number(roomId), serverId));
      return;
    }
    const { workflow_participants_count: participants, ack_eligible_count: eligible } = response;
    dispatch(applyAcknowledgedMessage({ roomId, serverMessage: response.message }));
    // Must follow the server's version, which could otherwise overwrite these fields. Counts that
    // are missing in the response are left out, so that they don't erase stored ones, while a
    // count of 0 is written.
    dispatch(
      updateMessage({
        id,
        msgAckAt: timeOrNull(response.acknowledged_at) ?? now,
        ...(participants !== undefined && { workflowParticipantsCount: participants }),
        ...(eligible !== undefined && { ackEligibleCount: eligible }),
      }),
    );
  };
