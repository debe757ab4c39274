import { inOrder } from '../../foundation/session/inOrder';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Message } from '../../server/chatAdapters/records';
import { handleCommonErr } from '../../server/handleCommonErr';
import { sendUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { findThreadMessage } from '../../threads/threadsSlice';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { type ApplyChange, beginChange, endChange, updatesDuringChange } from '../store/pendingChanges';
import { lookUpMessage, reloadMessage } from './reloadMessage';
import { showServerVersion, updateShownMessage } from './updateShownMessage';

/** Returns the name of the queue for the changes to a message, which are sent one after the other. */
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
  apply: ApplyChange;
  send: () => Promise<unknown>;
  /** True when the server's version of the message already contains the change. */
  isIn: (message: Partial<Message>) => boolean;
  /** Returns the changed message if the server's response contains it. */
  messageOf?: (response: unknown) => Message | null;
}

/**
 * Sends an edit, a reaction or a confirmation of a message. Shows the change at once, and reverts it if the server
 * rejects it. Resolves to true when the server has accepted the change.
 */
export const changeMessage =
  ({ roomId, serverId, tag, apply, send, isIn, messageOf }: MessageChange): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // If the message is no longer loaded, the change is sent nevertheless.
    const known = findKnown(getState(), roomId, serverId) ?? {};
    const stillSignedIn = whileSignedIn(getState);
    dispatch(updateShownMessage(roomId, serverId, beginChange(roomId, serverId, known, apply)));
    let updatesBefore = 0;
    const isTaken = async () => {
      const message = await dispatch(lookUpMessage(roomId, serverId));
      return !message || isIn(message);
    };
    const sendNow = () => {
      updatesBefore = updatesDuringChange(roomId, serverId);
      return send();
    };
    try {
      const response = await inOrder(changesOf(roomId, serverId), () =>
        sendUntilKnown({ tag, send: sendNow, isTaken }),
      );
      if (!stillSignedIn()) return false;
      const isOvertaken = updatesDuringChange(roomId, serverId) !== updatesBefore;
      const { shown, serverFields } = endChange(roomId, serverId, apply, !isOvertaken);
      const message = isOvertaken ? null : messageOf?.(response);
      if (message) dispatch(showServerVersion(roomId, serverId, message));
      else dispatch(updateShownMessage(roomId, serverId, shown));
      // If a version without the change has arrived during the request, for example in a push event, it may be
      // outdated. So the message is loaded again.
      if (isOvertaken && !isIn(serverFields)) await dispatch(reloadMessage(roomId, serverId));
      return true;
    } catch (failure) {
      if (!stillSignedIn()) return false;
      dispatch(updateShownMessage(roomId, serverId, endChange(roomId, serverId, apply, false).shown));
      showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
      dispatch(handleCommonErr(failure, tag));
      return false;
    }
  };
