import type { DriveZipDownload } from '../../server/apiSchemas/drive';
import type { DriveZip } from './driveZip';

export type { DriveZip };

/**
 * Converts the server's data about a zip to a row of the list. Fields that the server doesn't know, such as the chosen
 * location, are taken from the previous row.
 */
export const toZipRow = (download: DriveZipDownload, previous?: DriveZip): DriveZip => ({
  id: download.id,
  name: previous?.name ?? download.file_name,
  status: download.status,
  progress: Math.round(download.progress),
  saveProgress: previous?.saveProgress ?? 0,
  byteSize: download.byte_size,
  fileCount: download.file_count,
  leftOut: download.left_out,
  leftOutCount: Math.max(download.left_out_count, download.left_out.length),
  error: download.error ?? null,
  destinationId: previous?.destinationId ?? null,
});
