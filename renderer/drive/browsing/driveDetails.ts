import type { AppThunk } from '../../foundation/store/store';
import { toDriveApiError } from '../service/driveRequest';
import { getDriveItem, getDrivePreview } from '../service/driveService';
import { isSameItem } from '../state/driveItems';
import { selectDrivePage } from '../state/driveSelectors';
import { driveActions } from '../state/driveSlice';
import type { DriveItem } from '../state/driveState';
import { newRequestId } from './newRequestId';

interface OpenItemOptions {
  /** Shows the details pane. Default: true. */
  reveal?: boolean;
  preview?: boolean;
}

/** Loads an item without changing the Redux state. Rejects with a `DriveApiError`. */
export const fetchDriveItem =
  (driveId: string, itemId: string): AppThunk<Promise<DriveItem>> =>
  (_dispatch, getState) =>
    getDriveItem(getState().auth.sessionId, driveId, itemId);

/**
 * Selects an item and loads its details. Returns the ID of this request, or an empty string when a deleted item is no
 * longer in the trash.
 */
export const openDriveItemAsync =
  (item: DriveItem, options: OpenItemOptions = {}): AppThunk<Promise<string>> =>
  async (dispatch, getState) => {
    const { drive } = getState();
    const requestId = newRequestId();
    if (item.deleted_at && drive.location.kind === 'trash') {
      // The server can't return single items from the trash, so the item is taken from the list that is already loaded.
      const trashed = selectDrivePage(drive)?.items.find((other) => isSameItem(other, item) && other.deleted_at);
      if (!trashed) return '';
      dispatch(driveActions.selectionChanged([trashed.id]));
      dispatch(driveActions.detailStarted({ item: trashed, requestId, ...options }));
      dispatch(driveActions.detailLoaded({ item: trashed, requestId }));
      return requestId;
    }
    dispatch(driveActions.selectionChanged([item.id]));
    dispatch(driveActions.detailStarted({ item, requestId, ...options }));
    try {
      const fresh = await dispatch(fetchDriveItem(item.drive_id, item.id));
      dispatch(driveActions.detailLoaded({ item: fresh, requestId }));
    } catch (failure) {
      dispatch(driveActions.detailFailed({ requestId, message: toDriveApiError(failure).message }));
    }
    return requestId;
  };

export const loadDrivePreviewAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { drive, auth } = getState();
  if (!drive.detail) return;
  const requestId = newRequestId();
  dispatch(driveActions.previewStarted(requestId));
  try {
    const preview = await getDrivePreview(auth.sessionId, drive.detail.drive_id, drive.detail.id);
    dispatch(driveActions.previewLoaded({ requestId, preview }));
  } catch (failure) {
    dispatch(driveActions.previewFailed({ requestId, message: toDriveApiError(failure).message }));
  }
};
