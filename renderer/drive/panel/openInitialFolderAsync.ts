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
import { driveActions } from '../state/driveSlice';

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
  const { location, view } = getState().drive;
  if (!isCurrent() || canListLocation(location)) return;
  // The user opened the trash before their own drive was loaded, so the trash could not be listed until now.
  const opening = dispatch(
    location.kind === 'trash' ? openDriveCollectionAsync('trash') : openFolderAsync(drive.id, null, driveName(drive)),
  );
  // The user may have opened the transfers or working copies meanwhile. The folder would replace them.
  dispatch(driveActions.viewChanged(view));
  await opening;
};
