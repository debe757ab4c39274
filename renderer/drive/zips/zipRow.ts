import type { DriveZipDownload } from '../../server/apiSchemas/drive';
import type { DriveZip } from './driveZip';

export type { DriveZip };

/** The server's word on a zip as a row; what only the page knows stays from the row before. */
export const toZipRow = (download: DriveZipDownload, previous?: DriveZip): DriveZip => ({
  id: download.id,
  name: download.file_name,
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
