import type { UploadTarget } from '../../../common/driveHostRecords';

/** A chat attachment that the server copies to the drive. It is shown among the uploads. */
export interface RemoteTransfer extends UploadTarget {
  /** Also the request ID, by which the server recognises a retry. */
  id: string;
  name: string;
  relativePath: string;
  size: number;
  /** Bytes. Either 0 or `size`. */
  loaded: number;
  status: 'saving' | 'complete' | 'failed';
  error: string | null;
  source: {
    messageId: string;
    attachmentId: string;
    /** The server's token for polling the copy. Missing when the copy can't be polled. */
    token?: string;
  };
  /** What the server did with an existing file of the same name, for example "version". */
  sameName?: string;
  /** True when a new file was created because no other had the same name. */
  newFile?: boolean;
  itemId?: string;
}
