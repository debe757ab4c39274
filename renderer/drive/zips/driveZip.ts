import type { DriveZipDownload } from '../../server/apiSchemas/drive';

/** A download of a folder or of several items as one zip. The server creates it, then the host saves it. */
export interface DriveZip {
  id: string;
  /** The file name that the user has chosen. Until then, the name that the server suggests. */
  name: string;
  /** The server never sends "downloading" or "saved". Only the page sets them. */
  status: DriveZipDownload['status'] | 'downloading' | 'saved';
  /** How much of the zip the server has created, in percent. */
  progress: number;
  /** How much of the zip the host has saved, in percent. */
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
