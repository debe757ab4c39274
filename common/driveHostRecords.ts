/** Data types that the page (`driveNative`) and the host (`main/drive/`) exchange for the drive. */

/** Bytes. The largest upload limit that a company can set. */
export const MAX_DRIVE_BYTES = 20 * 1024 ** 3;
/** Files and folders that can be dropped at once. */
export const MAX_DROPPED_PATHS = 10_000;

/** The account for which the host transfers files. */
export interface DriveSession {
  /** Scheme, host and port of the company's server. */
  origin: string;
  accountId: string;
  /** The session token. */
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
  /** Path from the picked or dropped folder down to the file, with slashes. Only the name for a single file. */
  relativePath: string;
  size: number;
  /** Bytes sent so far. */
  loaded: number;
  status: TransferStatus;
  /** Message for the user: why the upload has failed, or why it is interrupted. */
  error: string | null;
  /** ID of the uploaded file on the drive, once the upload is complete. */
  itemId?: string;
  /**
   * What happened to an existing file of the same name: it got a new "version" or was "replaced". "none" means that
   * there was no such file.
   */
  sameName?: string;
  /** True when the upload has created a new file. */
  newFile?: boolean;
  /** True when the server takes long to assemble the file. */
  slowFinish?: boolean;
}

/** A drive file that the user edits in another program on this computer. */
export interface WorkingCopy {
  id: string;
  driveId: string;
  itemId: string;
  name: string;
  /**
   * ID of the version on the server from which the copy was downloaded. After an upload, the ID of the uploaded
   * version.
   */
  baseVersionId: string;
  /** True when the copy has changes that aren't on the server yet. */
  changed: boolean;
  status: 'ready' | 'uploading' | 'conflict' | 'failed';
  error: string | null;
}

export interface DriveSnapshot {
  /** Both `accountId` and `origin` are missing while no user is signed in. */
  accountId?: string;
  origin?: string;
  /**
   * The uploads in the order in which they were added. The first report contains all of them, later ones only those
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
  /** The `id` of the `ZipDestination`. */
  id: string;
  percent: number;
}
