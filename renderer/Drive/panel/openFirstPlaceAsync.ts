import type { AppThunk } from '../../foundation/store/store';
import { driveName, loadDrivesAsync, openFolderAsync } from '../browsing/driveNavigation';
import { linkBeingOpened } from '../browsing/openDriveLinkAsync';
import { toDriveApiError } from '../service/driveRequest';
import { getMyDrive } from '../service/driveService';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import type { DriveLocation } from '../state/driveState';

/** Whether anything is browsed yet. What was shared with a person lies in no one drive. */
export const isSomewhere = ({ kind, driveId }: DriveLocation): boolean => kind !== 'folder' || driveId !== '';

/** What the drive shows at first: the person's own files, unless they are already on their way elsewhere. */
export const openFirstPlaceAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { token, account, isCurrent } = beginDriveWork(getState);
  void dispatch(loadDrivesAsync());
  try {
    const drive = await getMyDrive(token);
    if (!isCurrent()) return;
    dispatch(driveActions.myDriveLoaded({ account, drive }));
    // A link may have opened the drive: what it leads to is still being looked for.
    await linkBeingOpened();
    if (!isCurrent() || isSomewhere(getState().drive.location)) return;
    await dispatch(openFolderAsync(drive.id, null, driveName(drive)));
  } catch (failure) {
    if (isCurrent()) dispatch(driveActions.actionFailed(toDriveApiError(failure).message));
  }
};
