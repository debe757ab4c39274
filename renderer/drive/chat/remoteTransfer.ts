import type { UploadTarget } from '../../../common/driveHostRecords';

/** A chat attachment that the server copies to the drive. It is shown among the uploads. */
export interface RemoteTransfer extends UploadTarget {
  /** ID of the transfer. It is also sent with the request, so that the server recognises a retry. */
  id: string;
  name: string;
  relativePath: string;
  size: number;
  /** Number of copied bytes. 0 until the copy is finished, then `size`. */
  loaded: number;
  status: 'saving' | 'complete' | 'failed';
  error: string | null;
  source: {
    messageId: string;
    attachmentId: string;
    /**
     * With this token, the app asks the server for the status of the copy. Missing before the server has started to
     * copy, and after the copy has failed for good.
     */
    token?: string;
  };
  /**
   * What the server did because the folder already contained a file with this name. For example, "version" when it has
   * added a new version.
   */
  sameName?: string;
  /** True when the copy is a new file, because the folder contained no file with this name. */
  newFile?: boolean;
  itemId?: string;
}
