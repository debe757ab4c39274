import { toDriveApiError } from '../../drive/service/driveRequest';
import { sendDriveItemToChat } from '../../drive/service/driveService';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { messageActionsActions as actions } from '../changes/messageActionsSlice';
import { endForward, refusalsOf } from './forwardMessage';
import { canGrantDriveAccess } from './forwardState';

/**
 * Sends the Drive file from the open dialog. If some chats don't get the file, the dialog stays open and shows the
 * reasons. A retry sends the file only to those chats.
 */
export const sendDriveItemAsync = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const { forward } = getState().messageActions;
  if (forward?.source.kind !== 'drive' || forward.sending || forward.selected.length === 0) return false;
  const { source, selected, note, openToChats } = forward;
  const { driveId, itemId, requestId } = source;
  const stillSignedIn = whileSignedIn(getState);
  const roomIds = selected.map(({ roomId }) => String(roomId));
  const grantsAccess = openToChats && canGrantDriveAccess(forward);
  dispatch(actions.forwardSendStarted());
  try {
    const { sessionId } = getState().auth;
    const response = await sendDriveItemToChat(sessionId, driveId, itemId, roomIds, note, grantsAccess, requestId);
    const reasons = refusalsOf(response.refused, selected);
    if (stillSignedIn()) dispatch(endForward(source, reasons.join(' ') || null));
    return reasons.length === 0;
  } catch (failure) {
    if (stillSignedIn()) dispatch(endForward(source, toDriveApiError(failure).message));
    return false;
  }
};
