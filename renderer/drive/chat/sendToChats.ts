import { createUuid } from '../../composer/createUuid';
import { messageActionsActions as actions } from '../../conversation/changes/messageActionsSlice';
import { searchForwardTargets } from '../../conversation/forward/forwardMessage';
import { type DriveReach, driveRequestKey } from '../../conversation/forward/forwardState';
import type { AppThunk } from '../../foundation/store/store';
import { toDriveApiError } from '../service/driveRequest';
import { getDriveChatReach } from '../service/driveService';
import type { DriveItem } from '../state/driveState';

/** Opens the dialog in which the user chooses the chats that get a link to the file. */
export const startDriveSendToChat =
  ({ drive_id: driveId, id: itemId, name: title }: DriveItem): AppThunk<Promise<void>> =>
  (dispatch) => {
    dispatch(actions.forwardOpened({ kind: 'drive', driveId, itemId, title, requestId: createUuid() }));
    return dispatch(searchForwardTargets(''));
  };

/**
 * Finds out how many members of the selected chats can't open the file. The response is ignored if the selection has
 * changed.
 */
export const checkDriveChatReachAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { forward } = getState().messageActions;
  if (forward?.source.kind !== 'drive') return;
  const { driveId, itemId } = forward.source;
  const roomIds = forward.selected.map(({ roomId }) => String(roomId));
  const key = driveRequestKey(forward);
  const tell = (reach: Partial<DriveReach>) =>
    dispatch(actions.forwardDriveReachChanged({ key, loading: false, error: null, rooms: [], ...reach }));
  tell({ loading: true });
  try {
    const { sessionId } = getState().auth;
    tell({ rooms: roomIds.length > 0 ? await getDriveChatReach(sessionId, driveId, itemId, roomIds) : [] });
  } catch (failure) {
    tell({ error: toDriveApiError(failure).message });
  }
};
