import type { UploadTarget } from '../../../common/driveHostRecords';

/** An attachment of a chat on its way to the drive, as a row among the uploads. */
export interface RemoteTransfer extends UploadTarget {
  /** The server knows the copy by it too. */
  id: string;
  name: string;
  relativePath: string;
  size: number;
  /** Bytes: none, or all of them. */
  loaded: number;
  status: 'saving' | 'complete' | 'failed';
  error: string | null;
  source: {
    messageId: string;
    attachmentId: string;
    /** The server's, while the copy can still be followed. */
    token?: string;
  };
  /** What became of a file of the same name. */
  sameName?: string;
  /** A file was made that had no namesake. */
  newFile?: boolean;
  itemId?: string;
}
