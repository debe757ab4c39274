import { inOrder } from '../../foundation/session/inOrder';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Message } from '../../server/chatAdapters/records';
import { handleCommonErr } from '../../server/handleCommonErr';
import { sendUntilKnown } from '../../server/lostAnswers/sendUntilKnown';
import { findThreadMessage } from '../../threads/threadsSlice';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { beginChange, endChange, type Lay, tellingsOf } from '../store/pendingChanges';
import { lookUpMessage, rereadMessage } from './rereadMessage';
import { showMessageFields, showTold } from './showMessageFields';

/** Returns the name of the queue in which the changes of a message are sent, one after the other. */
export const changesOf = (roomId: number, serverId: number) => `changes of ${roomId}:${serverId}`;

export const findKnown = (state: RootState, roomId: number, serverId: number) => {
  const { panel } = state.threads;
  const inThread = panel?.roomId === roomId ? findThreadMessage(panel, serverId) : undefined;
  return findMessageByServerId(state, roomId, serverId) ?? inThread;
};

interface MessageChange {
  roomId: number;
  serverId: number;
  tag: string;
  lay: Lay;
  send: () => Promise<unknown>;
  /** True when the server's version of the message contains the change. */
  isIn: (message: Partial<Message>) => boolean;
  /** Returns the message if the response contains it. */
  messageOf?: (answer: unknown) => Message | null;
}

/**
 * Every change of a message by the user must go through this function: an edit, a reaction or a confirmation. The
 * change is shown at once and sent after earlier ones. Only if the server rejects it, it is reverted, and the user sees
 * the reason. Push events that arrive meanwhile are preferred to the response. Resolves to true when the server has the
 * change.
 */
export const changeMessage =
  ({ roomId, serverId, tag, lay, send, isIn, messageOf }: MessageChange): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // The message may have been unloaded meanwhile.
    const known = findKnown(getState(), roomId, serverId) ?? {};
    const stillSignedIn = whileSignedIn(getState);
    dispatch(showMessageFields(roomId, serverId, beginChange(roomId, serverId, known, lay)));
    let tellingsBefore = 0;
    const isTaken = async () => {
      const message = await dispatch(lookUpMessage(roomId, serverId));
      return !message || isIn(message);
    };
    const sendNow = () => {
      tellingsBefore = tellingsOf(roomId, serverId);
      return send();
    };
    try {
      const answer = await inOrder(changesOf(roomId, serverId), () => sendUntilKnown({ tag, send: sendNow, isTaken }));
      if (!stillSignedIn()) return false;
      const isOvertaken = tellingsOf(roomId, serverId) !== tellingsBefore;
      const { shown, told } = endChange(roomId, serverId, lay, !isOvertaken);
      const message = isOvertaken ? null : messageOf?.(answer);
      if (message) dispatch(showTold(roomId, serverId, message));
      else dispatch(showMessageFields(roomId, serverId, shown));
      // The event may be older or newer than the change, so the message is loaded again.
      if (isOvertaken && !isIn(told)) await dispatch(rereadMessage(roomId, serverId));
      return true;
    } catch (failure) {
      if (!stillSignedIn()) return false;
      dispatch(showMessageFields(roomId, serverId, endChange(roomId, serverId, lay, false).shown));
      showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
      dispatch(handleCommonErr(failure, tag));
      return false;
    }
  };
