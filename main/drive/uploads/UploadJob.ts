import type { DriveSession, TransferRow } from '../../../common/driveHostRecords';
import { hostTranslator } from '../../hostTranslator';
import type { UploadSession } from '../client/driveAnswers';
import type { nativeDriveRequest } from '../client/nativeDriveClient';
import type { UploadFile } from './collectUploadFiles';

/** One file on its way to the drive, for as long as its account is bound. */
export interface UploadJob {
  file: UploadFile;
  /** What the server last said of its upload session; null before one is opened and once it is gone. */
  session: UploadSession | null;
  purpose: 'drive' | 'drive_version';
  /** What the server is told when the session is opened. */
  context: Record<string, string>;
  row: TransferRow;
  /** The server has been asked to put the file together: from then on the local one no longer counts. */
  isCompleting?: boolean;
  /** Tried again from the start: the file is taken as it is by now. */
  takesFileAnew?: boolean;

  /** These three belong to an upload of a working copy: its id, the digest of what is sent, and that the file goes after it. */
  copyId?: string;
  uploadedHash?: string;
  staged?: boolean;
}

export interface UploadServices {
  /** The account's session of the moment; fails when it is no longer bound. */
  session: () => DriveSession;
  /** Something that the page shows is different now. */
  changed: () => void;
  /** The server no longer takes the session. */
  authNeeded: () => void;
  request: typeof nativeDriveRequest;
  wait: (ms: number, signal: AbortSignal) => Promise<void>;
  log: (line: string) => void;
  now: () => number;
}

/** Why a file of this size is not uploaded; null when it may be. */
export function sizeProblem(size: number, maxBytes: number): string | null {
  if (size === 0) return hostTranslator.__('drive_host_file_empty');
  return size > maxBytes ? hostTranslator.__('drive_host_file_too_large') : null;
}
