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
  /** Reason for a failure, or what an interrupted upload waits for. */
  error: string | null;
  /** The new or changed item, once complete. */
  itemId?: string;
  /** What happened to an existing file of the same name: "version", "replaced" or "none". */
  sameName?: string;
  /** True when no file of that name existed. */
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
  /** The server's version from which the copy was made, or as which it was last uploaded. */
  baseVersionId: string;
  /** True when the copy has changes that its base version doesn't have. */
  changed: boolean;
  status: 'ready' | 'uploading' | 'conflict' | 'failed';
  error: string | null;
}

export interface DriveSnapshot {
  /** Both are missing while no user is signed in. */
  accountId?: string;
  origin?: string;
  /** In the order in which they were added. Later reports contain only new and changed uploads. */
  transfers: TransferRow[];
  copies: WorkingCopy[];
}

/** Where a working copy is saved as a new file. */
export interface SaveAsTarget extends UploadTarget {
  name: string;
}

export interface ZipDestination {
  id: string;
  name: string;
}

export interface ZipProgress {
  /** The destination's id. */
  id: string;
  percent: number;
}
