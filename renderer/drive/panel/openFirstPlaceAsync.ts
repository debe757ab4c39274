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
import { isSomewhere } from '../state/driveRules';

/** Reads which drives there are. At first the person's own is shown, unless they are already on their way elsewhere. */
export const openFirstPlaceAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { isCurrent } = beginDriveWork(getState);
  void dispatch(loadDrivesAsync());
  const drive = await dispatch(loadMyDriveAsync());
  if (!drive) return;
  // A link may have opened the drive: what it leads to is still being looked for.
  await linkBeingOpened();
  const { location } = getState().drive;
  if (!isCurrent() || isSomewhere(location)) return;
  // The person may have opened the trash before the drive was known.
  if (location.kind === 'trash') await dispatch(openDriveCollectionAsync('trash'));
  else await dispatch(openFolderAsync(drive.id, null, driveName(drive)));
};
