import type { AppThunk } from '../../foundation/store/store';
import { listDriveItems } from '../service/driveService';
import type { DriveItemPage, DriveLocation } from '../state/driveState';

/** Stands for what is shared with the person where a drive's id is expected. */
export const SHARED_COLLECTION = '__shared__';

/** Lists a folder from which a destination is chosen; nothing of the page changes. Rejects with a `DriveApiError`. */
export const listPickerFolder =
  (driveId: string, folderId: string | null, page = 1): AppThunk<Promise<DriveItemPage>> =>
  (_dispatch, getState) => {
    const kind = driveId === SHARED_COLLECTION ? 'shared' : 'folder';
    const location: DriveLocation = { kind, driveId, parentId: folderId, query: '', mode: 'names' };
    return listDriveItems(getState().auth.sessionId, location, page);
  };
