import type { AppThunk } from '../../foundation/store/store';
import { listDriveItems } from '../service/driveService';
import type { DriveItemPage, DriveLocation } from '../state/driveState';

/** Used instead of a drive ID for the items that other people share with the user. */
export const SHARED_COLLECTION = '__shared__';

/**
 * Lists a folder for a dialog in which the user chooses a file or folder. The drive panel doesn't change. Rejects with
 * a `DriveApiError`.
 */
export const listPickerFolder =
  (driveId: string, folderId: string | null, page = 1): AppThunk<Promise<DriveItemPage>> =>
  (_dispatch, getState) => {
    const kind = driveId === SHARED_COLLECTION ? 'shared' : 'folder';
    const location: DriveLocation = { kind, driveId, parentId: folderId, query: '', mode: 'names' };
    return listDriveItems(getState().auth.sessionId, location, page);
  };
