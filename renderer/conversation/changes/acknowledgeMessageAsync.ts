import { importantMessageAcked } from '../../chats/store/importantAcks';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { isPayload, timeOrNull } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { updateMessage } from '../store/messageUpdates';
import { updatePreviewOf } from './editMessageAsyncTarnis';

/** The server gives a message back with what it had hidden until the person confirmed it. */
export const applyAcknowledgedMessage =
  ({ roomId, serverMessage }: { roomId: string | number; serverMessage: unknown }): AppThunk =>
  (dispatch, getState) => {
    if (!isPayload(serverMessage) || typeof serverMessage.id !== 'number') return;
    const stored = findMessageByServerId(getState(), roomId, serverMessage.id);
    if (!stored) return;
    const { id, chatId, isGroupChat } = stored;
    const message = toMessage(serverMessage, { teamId: roomId, isGroupChat, chatId });
    dispatch(updateMessage({ ...message, id, markAsAcked: true }));
    dispatch(updatePreviewOf(stored));
  };

/** The person confirms an important message, or one whose sender wants to know that it was read. */
export const acknowledgeMessageAsync =
  ({ messageId: id, roomId }: { messageId: string; roomId: string | number }): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stored = getState().messages.byId.get(id);
    if (!stored || !roomId || stored.markAsAcked) return;
    const { serverId, msgAckAt, isImportant } = stored;
    if (!serverId) {
      log.error(`[acknowledgeMessageAsync] no serverId for ${id}`);
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    const now = Date.now();
    dispatch(updateMessage({ id, markAsAcked: true, msgAckAt: now }));
    try {
      const answer = await chatService.acknowledgeMessage(getState().auth.sessionId, roomId, serverId);
      if (!answer || !stillSignedIn()) return;
      const { workflow_participants_count: participants, ack_eligible_count: eligible } = answer;
      dispatch(applyAcknowledgedMessage({ roomId, serverMessage: answer.message }));
      dispatch(
        updateMessage({
          id,
          msgAckAt: timeOrNull(answer.acknowledged_at) ?? now,
          ...(participants !== undefined && { workflowParticipantsCount: participants }),
          ...(eligible !== undefined && { ackEligibleCount: eligible }),
        }),
      );
      if (isImportant) dispatch(importantMessageAcked({ roomId, messageId: serverId }));
    } catch (failure) {
      log.error('[messagePanel actions] acknowledgeMessageAsync : ', (failure as Error)?.message);
      if (!stillSignedIn()) return;
      dispatch(updateMessage({ id, markAsAcked: false, msgAckAt: msgAckAt ?? null }));
      dispatch(handleCommonErr(failure, '[message panel acknowledgeMessageAsync]'));
    }
  };
