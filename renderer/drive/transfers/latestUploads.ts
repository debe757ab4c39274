import type { TransferRow } from '../../../common/driveHostRecords';

/**
 * Returns the latest upload of each file. An earlier one may have failed, and the user has uploaded the file again
 * instead of clicking "Retry".
 */
export const latestUploads = (transfers: readonly TransferRow[]): TransferRow[] => [
  ...new Map(transfers.map((row) => [[row.driveId, row.parentId, row.relativePath].join(), row])).values(),
];
