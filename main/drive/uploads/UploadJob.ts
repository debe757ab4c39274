import type { DriveSession, TransferRow } from '../../../common/driveHostRecords';
import { hostTranslator } from '../../hostTranslator';
import type { UploadSession } from '../client/driveResponses';
import type { nativeDriveRequest } from '../client/nativeDriveClient';
import type { UploadFile } from './collectUploadFiles';

/** The upload of a single file. After a sign-out, it can't be continued. */
export interface UploadJob {
  file: UploadFile;
  /** The upload session as last reported by the server. Null when the next attempt must open a new session. */
  session: UploadSession | null;
  purpose: 'drive' | 'drive_version';
  /** Sent to the server when the upload session is opened. */
  context: Record<string, string>;
  row: TransferRow;
  /** True after the server was asked to assemble the file. From then on, changes to the local file don't matter. */
  isCompleting?: boolean;
  /** True when the next attempt must start from the beginning, with the current content of the file. */
  takesFileAnew?: boolean;

  /**
   * The next three fields are set only for the upload of a working copy. `staged` means that `file` is a temporary
   * copy, which is deleted after the upload.
   */
  copyId?: string;
  uploadedHash?: string;
  staged?: boolean;
}

export interface UploadServices {
  /** Returns the current session of the account. Throws when the user has signed out or changed the account. */
  session: () => DriveSession;
  /** Called when data that the page shows has changed. */
  changed: () => void;
  /** Called when the server rejects the session token. */
  authNeeded: () => void;
  request: typeof nativeDriveRequest;
  wait: (ms: number, signal: AbortSignal) => Promise<void>;
  log: (line: string) => void;
  now: () => number;
}

/** Returns an error message when a file of this size can't be uploaded. Null otherwise. */
export function sizeProblem(size: number, maxBytes: number): string | null {
  if (size === 0) return hostTranslator.__('drive_host_file_empty');
  return size > maxBytes ? hostTranslator.__('drive_host_file_too_large') : null;
}
