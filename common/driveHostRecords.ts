/** Data types for the drive, which the page (`driveNative`) and the host (`main/drive/`) exchange. */

/** Maximum size of an upload in bytes, even if the company's limit is higher. */
export const MAX_DRIVE_BYTES = 20 * 1024 ** 3;
/** Maximum number of files and folders that the user can drop at once. */
export const MAX_DROPPED_PATHS = 10_000;

/** The account for which the host transfers files. */
export interface DriveSession {
  /** Scheme, host and port of the company's server. */
  origin: string;
  accountId: string;
  sessionId: string;
  canWrite: boolean;
  canEdit: boolean;
  /** The company's limit for one upload, at most `MAX_DRIVE_BYTES`. */
  maxBytes: number;
}

export interface UploadTarget {
  driveId: string;
  /** Null for the drive's root folder. */
  parentId: string | null;
}

type TransferStatus = 'queued' | 'uploading' | 'finishing' | 'complete' | 'failed' | 'cancelled';

/** Progress of one upload. */
export interface TransferRow extends UploadTarget {
  id: string;
  name: string;
  /**
   * Path of the file, beginning with the uploaded folder, for example plans/2025/a.pdf. Only the name if the file was
   * uploaded without a folder.
   */
  relativePath: string;
  size: number;
  /** Bytes sent so far. */
  loaded: number;
  status: TransferStatus;
  /** Message for the user, for example why the upload has failed or is interrupted. */
  error: string | null;
  /** ID of the uploaded file on the drive, once the upload is complete. */
  itemId?: string;
  /**
   * What happened to an existing file of the same name: "version" when the upload became its new version, and
   * "replaced" when the upload replaced it. Missing or "none" when the upload became a new file.
   */
  sameName?: string;
  newFile?: boolean;
  /** True when the server takes long to assemble the uploaded file. */
  slowFinish?: boolean;
}

/** A drive file that the user edits in another program on this computer. */
export interface WorkingCopy {
  id: string;
  driveId: string;
  itemId: string;
  name: string;
  /**
   * ID of the server's version that this copy is based on: the downloaded version, or the one that was uploaded last.
   */
  baseVersionId: string;
  /** True when the copy has changes that aren't on the server yet. */
  changed: boolean;
  status: 'ready' | 'uploading' | 'conflict' | 'failed';
  error: string | null;
  /** The user's note about changes that aren't uploaded yet. It is suggested for the next upload of this copy. */
  note?: string | undefined;
}

export interface DriveSnapshot {
  /** Both `accountId` and `origin` are missing while no user is signed in. */
  accountId?: string;
  origin?: string;
  /**
   * The uploads in the order in which they were added. The first report contains all uploads, later reports only those
   * that are new or have changed.
   */
  transfers: TransferRow[];
  copies: WorkingCopy[];
}

/** Name and folder for a working copy that is saved as a new file on the drive. */
export interface SaveAsTarget extends UploadTarget {
  name: string;
}

export interface ZipDestination {
  id: string;
  name: string;
}

export interface ZipProgress {
  /** ID of the zip file's `ZipDestination`. */
  id: string;
  percent: number;
}
