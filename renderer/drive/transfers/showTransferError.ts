import type { AppThunk } from '../../foundation/store/store';
import { hideToast, showToast } from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { READING_MS } from '../files/driveItemCommands';
import { driveActions } from '../state/driveSlice';

let latestToast = '';

/**
 * Tells the user that an upload or a download has failed, and offers to open the list of transfers. Does nothing if this
 * list is already open. A new error replaces the previous one, because hundreds of uploads may fail together.
 */
export const showTransferError =
  (text: string): AppThunk =>
  (dispatch, getState) => {
    const { navigation, drive } = getState();
    if (navigation.showDrivePanel && drive.view === 'transfers') return;
    const onClick = () => {
      dispatch(navigationSliceActions.toggleDrivePanel(true));
      dispatch(driveActions.viewChanged('transfers'));
    };
    hideToast(latestToast);
    latestToast = showToast(text, 'error', { autoClose: READING_MS, action: { label: 'drive_transfers', onClick } });
  };
