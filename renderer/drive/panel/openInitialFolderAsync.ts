import type { AppThunk } from '../../foundation/store/store';
import {
  driveName,
  loadDrivesAsync,
  loadMyDriveAsync,
  openDriveCollectionAsync,
  openFolderAsync,
} from '../browsing/driveNavigation';
import { linkBeingOpened } from '../browsing/openDriveLinkAsync';
import { beginDriveWork } from '../state/beginDriveWork';
import { canListLocation } from '../state/driveRules';

/**
 * Opens the user's own drive, unless another folder or list is already open. Also loads the list of drives, but doesn't
 * wait for it.
 */
export const openInitialFolderAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { isCurrent } = beginDriveWork(getState);
  void dispatch(loadDrivesAsync());
  const drive = await dispatch(loadMyDriveAsync());
  if (!drive) return;
  // The drive may have been opened by a link whose target is still loading. Without waiting, the user's own drive would
  // open instead.
  await linkBeingOpened();
  const { location } = getState().drive;
  if (!isCurrent() || canListLocation(location)) return;
  // The user opened the trash before their own drive was loaded, so the trash could not be listed until now.
  if (location.kind === 'trash') await dispatch(openDriveCollectionAsync('trash'));
  else await dispatch(openFolderAsync(drive.id, null, driveName(drive)));
};
