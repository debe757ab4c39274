import type { TransferRow } from '../../../common/driveHostRecords';
import type { AppThunk } from '../../foundation/store/store';

/* Not built yet: does nothing, and answers as a refusal would. */

/** Looks for copies of what has just been uploaded, in the rows that the host reports. */
export const watchDriveUploads =
  (_rows: TransferRow[]): AppThunk =>
  () => {};

export const lookupUploadedCopyAsync =
  (_row: TransferRow): AppThunk<Promise<void>> =>
  async () => {};

export const removeUploadedCopyAsync =
  (_itemId: string): AppThunk<Promise<void>> =>
  async () => {};
