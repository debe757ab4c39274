import type { DriveZipDownload } from '../../server/apiSchemas/drive';

/** Several files on their way to this computer as one, first made by the server, then saved by the host. */
export interface DriveZip {
  id: string;
  name: string;
  /** "downloading" and "saved" are the page's own; the server knows the others. */
  status: DriveZipDownload['status'] | 'downloading' | 'saved';
  /** Percent, of the server's work. */
  progress: number;
  /** Percent, of what lies on the disk. */
  saveProgress: number;
  byteSize: number;
  fileCount: number;
  /** At most 100 of them. */
  leftOut: DriveZipDownload['left_out'];
  leftOutCount: number;
  error: string | null;
  /** The host's name for the place that the person chose. */
  destinationId: string | null;
}
