/** What the page and the host tell each other about the drive: `driveNative` on one side, `main/drive/` on the other. */

/** The largest upload limit that a company may set. */
export const MAX_DRIVE_BYTES = 20 * 1024 ** 3;
/** Files and folders that can be dropped at once. */
export const MAX_DROPPED_PATHS = 10_000;

/** The account that the host works for. */
export interface DriveSession {
  /** The tenant's scheme, host and port. */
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
  /** Null is the drive's root. */
  parentId: string | null;
}

type TransferStatus = 'queued' | 'uploading' | 'finishing' | 'complete' | 'failed' | 'cancelled';

/** One upload. */
export interface TransferRow extends UploadTarget {
  id: string;
  name: string;
  /** From the folder that was picked or dropped down to the file, with slashes; the bare name of a file by itself. */
  relativePath: string;
  size: number;
  /** Bytes that have left. */
  loaded: number;
  status: TransferStatus;
  /** Why it failed, or what an interrupted upload waits for. */
  error: string | null;
  /** The new or changed item, once complete. */
  itemId?: string;
  /** What became of a file of the same name: "version", "replaced" or "none". */
  sameName?: string;
  /** A file was made that had no namesake. */
  newFile?: boolean;
  /** The server takes long to put the file together. */
  slowFinish?: boolean;
}

/** A drive file that the person edits in a program of this computer. */
export interface WorkingCopy {
  id: string;
  driveId: string;
  itemId: string;
  name: string;
  /** The server's version that the copy was made from or last uploaded as. */
  baseVersionId: string;
  /** The copy holds changes that its base version doesn't. */
  changed: boolean;
  status: 'ready' | 'uploading' | 'conflict' | 'failed';
  error: string | null;
}

export interface DriveSnapshot {
  /** Both are absent while the host works for nobody. */
  accountId?: string;
  origin?: string;
  /** In the order in which the files were added. Reports hold only those that are new or changed since the one before. */
  transfers: TransferRow[];
  copies: WorkingCopy[];
}

/** Where a working copy is uploaded as a new file. */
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
