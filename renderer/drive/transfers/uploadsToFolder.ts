import type { TransferRow } from '../../../common/driveHostRecords';
import { driveNative } from '../native/driveNative';
import type { DriveItem } from '../state/driveState';

const isUnfinished = ({ status }: TransferRow) => ['queued', 'uploading', 'finishing'].includes(status);

/**
 * Returns the unfinished uploads whose path begins with this folder. They would create it again after it was renamed,
 * moved or deleted.
 */
export const uploadsByPath = ({ drive_id, parent_id = null, name }: DriveItem, transfers: readonly TransferRow[]) =>
  transfers.filter(
    (upload) =>
      isUnfinished(upload) &&
      upload.driveId === drive_id &&
      upload.parentId === parent_id &&
      upload.relativePath.startsWith(`${name}/`),
  );

/** Returns all unfinished uploads to this folder. */
export const uploadsTo = (folder: DriveItem, transfers: readonly TransferRow[]) => [
  ...uploadsByPath(folder, transfers),
  ...transfers.filter((upload) => isUnfinished(upload) && upload.parentId === folder.id),
];

/** Cancels the uploads to a folder that the user moves to the trash. */
export async function cancelUploadsTo(folder: DriveItem, transfers: readonly TransferRow[]): Promise<void> {
  // Begins with the last upload, because the host starts the next one after each that was cancelled.
  const uploads = uploadsTo(folder, transfers).reverse();
  await Promise.allSettled(uploads.map((upload) => driveNative.cancel(upload.id)));
}
