import { AppNav } from '../../foundation/session/AppNav';
import type { AppThunk } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { toDriveApiError } from '../service/driveRequest';
import { getDrive, getDriveItem } from '../service/driveService';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import { openDriveItemAsync } from './driveDetails';
import { driveName, openDriveCollectionAsync, openFolderAsync } from './driveNavigation';
import { beginNavigation, whileNobodyNavigates } from './navigationTurn';

let opening: Promise<unknown> = Promise.resolve();

/** Resolves when the drive link that the user has clicked last is open, or couldn't be opened. */
export const linkBeingOpened = (): Promise<unknown> => opening;

/**
 * Opens the drive, folder or file that a link points to. Resolves to false when the link must be opened elsewhere, for
 * example in the browser.
 */
export const openDriveLinkAsync =
  (driveId: string, itemId?: string | null): AppThunk<Promise<boolean>> =>
  (dispatch) => {
    const opened = dispatch(showLinked(driveId, itemId));
    opening = opened;
    return opened;
  };

const showLinked =
  (driveId: string, itemId?: string | null): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!AppNav.Get().useDrive || getState().drive.gate !== 'ready') return false;
    const { token, isCurrent } = beginDriveWork(getState);
    const hasStayed = beginNavigation();
    dispatch(navigationSliceActions.toggleDrivePanel(true));
    try {
      if (!itemId) {
        const drive = await getDrive(token, driveId);
        if (!isCurrent() || !hasStayed()) return true;
        dispatch(driveActions.destinationLoaded(drive));
        await dispatch(openFolderAsync(drive.id, null, driveName(drive)));
        return true;
      }
      const item = await getDriveItem(token, driveId, itemId);
      if (!isCurrent() || !hasStayed()) return true;
      if (item.kind === 'folder') {
        await dispatch(openFolderAsync(item.drive_id, item, item.name));
        return true;
      }
      // The user may have no access to the file's folder, so the list of shared items is shown instead.
      const listing = dispatch(openDriveCollectionAsync('shared'));
      const isStillThere = whileNobodyNavigates();
      const { detailRequest } = getState().drive;
      await listing;
      const isUntouched = isCurrent() && isStillThere() && getState().drive.detailRequest === detailRequest;
      if (isUntouched) await dispatch(openDriveItemAsync(item));
    } catch (failure) {
      if (isCurrent()) dispatch(driveActions.actionFailed(toDriveApiError(failure).message));
    }
    return true;
  };
