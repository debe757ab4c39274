import type { AppThunk } from '../../foundation/store/store';
import type { DrivePicker } from '../state/driveState';

/** Opens the drive dialog of a chat. The code for this is loaded at the first call. */
export const openDrivePicker =
  (picker: DrivePicker): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const { openSaveToDrivePicker } = await import('./saveAttachments');
    await dispatch(openSaveToDrivePicker(picker));
  };
