import type { AppThunk } from '../../foundation/store/store';
import { loadDriveAccessAsync } from '../files/driveAccess';
import { driveActions } from '../state/driveSlice';
import type { DriveAccessList, DriveDialog } from '../state/driveState';

const listsOf: Partial<Record<DriveDialog, DriveAccessList[]>> = {
  share: ['members', 'links'],
  versions: ['versions'],
};

/** Opens a dialog, for example to rename the item in the details pane. Null closes the open dialog. */
export const openDriveDialogAsync =
  (dialog: DriveDialog | null): AppThunk<Promise<void>> =>
  async (dispatch) => {
    dispatch(driveActions.dialogChanged(dialog));
    const lists = (dialog && listsOf[dialog]) ?? [];
    await Promise.all(lists.map((list) => dispatch(loadDriveAccessAsync(list))));
  };
