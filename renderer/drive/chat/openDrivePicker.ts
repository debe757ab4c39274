import type { AppThunk } from '../../foundation/store/store';
import type { DrivePicker } from '../state/driveState';

/** Loads the code for the dialog only when a chat needs it. */
export const openDrivePicker =
  (picker: DrivePicker): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const { openSaveToDrivePicker } = await import('./saveAttachments');
    await dispatch(openSaveToDrivePicker(picker));
  };
