import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryUntilResponse } from '../../server/lostResponses/sendUntilKnown';
import { findMessageByServerId } from '../store/findMessageByServerId';
import { deleteMessageAsyncTarnis } from './deleteMessagesAsync';
import { editText } from './editMessageAsyncTarnis';
import { lookUpMessage } from './reloadMessage';
import { deleteSavedChange, type SavedChange, savedChanges } from './savedChanges';

const resume =
  (change: SavedChange): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    const { roomId, serverId, body, before } = change;
    const stillSignedIn = whileSignedIn(getState);
    const message = await retryUntilResponse(() => dispatch(lookUpMessage(roomId, serverId))).catch(() => null);
    // If the user has changed the message again in the meantime, only the newer change is sent.
    const isLatest = savedChanges().some(({ at }) => at === change.at);
    if (!stillSignedIn() || !isLatest) return;
    if (message && body === null) {
      const { id: messageId } = findMessageByServerId(getState(), roomId, serverId) ?? message;
      return dispatch(deleteMessageAsyncTarnis({ messageId, roomId }));
    }
    const isAsBefore = before.length === 0 || before.includes(message?.message ?? '');
    if (message && body !== null && isAsBefore) {
      return dispatch(editText({ roomId, serverId, body }));
    }
    deleteSavedChange(change);
  };

/** Sends edits and deletions again if the app was closed before the server had responded to them. */
export const resumeChanges = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  for (const change of savedChanges()) if (stillSignedIn()) await dispatch(resume(change));
};
