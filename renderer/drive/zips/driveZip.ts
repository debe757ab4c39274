import type { DriveZipDownload } from '../../server/apiSchemas/drive';

/** A download of several items as one zip. The server creates it, then the host saves it. */
export interface DriveZip {
  id: string;
  name: string;
  /** "downloading" and "saved" are set by the page, the others by the server. */
  status: DriveZipDownload['status'] | 'downloading' | 'saved';
  /** Percent, while the server creates the zip. */
  progress: number;
  /** Percent, while the host saves the zip. */
  saveProgress: number;
  byteSize: number;
  fileCount: number;
  /** Files that are missing from the zip. At most 100 are listed. */
  leftOut: DriveZipDownload['left_out'];
  leftOutCount: number;
  error: string | null;
  /** The host's ID for the location that the user has chosen. */
  destinationId: string | null;
}
