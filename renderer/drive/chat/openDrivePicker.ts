import type { AppThunk } from '../../foundation/store/store';
import type { DrivePicker } from '../state/driveState';

/** For chats: the drive's own part is loaded for those who use it. */
export const openDrivePicker =
  (picker: DrivePicker): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const { openSaveToDrivePicker } = await import('./saveAttachments');
    await dispatch(openSaveToDrivePicker(picker));
  };
