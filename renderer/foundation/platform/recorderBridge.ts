/*
 * Connects the page with the recorder channels of the host: uploads, captures, annotations and the
 * cloud index. Except for `uploadStart`, requests go through `softInvoke`, so a failure looks like
 * an empty answer. Answers and events arrive as unknown values, and most are checked before
 * callers get them as typed data. An upload is identified by its `uploadId` in the request, in its
 * progress events and when it is cancelled.
 */
import { isRecord } from '../../../common/isRecord';
import { ipc, softInvoke } from './ipc';

export interface UploadRequest {
  uploadId: string;
  savedPath: string;
  url: string;
  headers?: Record<string, string>;
}

export interface UploadProgress {
  uploadId: string;
  loaded: number;
  total: number;
}

/**
 * Keeps an empty string, but turns anything that isn't a string into null, including the null of a
 * failed request.
 */
const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

export const recorderBridge = {
  describeCapture: (savedPath: string): Promise<unknown> => softInvoke('recorder:describe-capture', { savedPath }),
  // Rejects if the request fails or there is no bridge, so the caller must handle the error.
  uploadStart: (request: UploadRequest): Promise<unknown> => ipc.invoke('recorder:upload-start', request),
  uploadCancel: (uploadId: string): void => ipc.send('recorder:upload-cancel', { uploadId }),
  notifyQuickSaveOutcome: (notice: unknown): void => ipc.send('recorder:quick-save-notice', notice),
  onUploadProgress: (handler: (progress: UploadProgress) => void): (() => void) =>
    ipc.on('recorder:upload-progress', (progress) => {
      // Only `uploadId` is checked here. The handler gets `loaded` and `total` as the host sent
      // them.
      if (isRecord(progress) && typeof progress.uploadId === 'string') handler(progress as unknown as UploadProgress);
    }),
  async cloudIndexSet(entry: unknown): Promise<void> {
    await softInvoke('recorder:cloud-index-set', entry);
  },
  async copyCaptureWithLink(request: { savedPath: string; link: string }): Promise<boolean> {
    const response = await softInvoke('recorder:copy-capture-with-link', request);
    // Any truthy `image` in the answer counts as success. A failed request gives false.
    return isRecord(response) && Boolean(response.image);
  },
  async readCaptureImage(savedPath: string): Promise<{ bytes: Uint8Array<ArrayBuffer>; contentType: string } | null> {
    const response = await softInvoke('recorder:read-capture-image', { savedPath });
    // Both fields must have the right type, otherwise the whole answer counts as missing. Callers
    // never get bytes without a content type.
    if (!isRecord(response) || !(response.bytes instanceof Uint8Array) || typeof response.contentType !== 'string')
      return null;
    return { bytes: response.bytes as Uint8Array<ArrayBuffer>, contentType: response.contentType };
  },
  readAnnotationsBundle: async (savedPath: string): Promise<string | null> =>
    textOrNull(await softInvoke('recorder:read-annotations-bundle', { savedPath })),
  fetchAnnotationsBundle: async (url: string): Promise<string | null> =>
    textOrNull(await softInvoke('recorder:fetch-annotations-bundle', { url })),
  /** Asks the user whether an edited screenshot may replace one that somebody else has changed meanwhile. */
  askToReplace: async (): Promise<boolean> => (await softInvoke('recorder:ask-to-replace')) === true,
  async cloudIndexRemove(recordingId: string | number): Promise<string[]> {
    const response = await softInvoke('recorder:cloud-index-remove', { recordingId });
    // A failed request and an answer without a list both give an empty array, so callers can't
    // tell them from a removal that dropped nothing.
    const dropped = isRecord(response) && Array.isArray(response.dropped) ? response.dropped : [];
    // Entries that aren't strings are left out: `['a', 3]` becomes `['a']`.
    return dropped.filter((path) => typeof path === 'string');
  },
  /** Reverses `cloudIndexRemove` when recordings were restored from the recycle bin. */
  async cloudIndexRestore(recordingIds: readonly number[]): Promise<void> {
    await softInvoke('recorder:cloud-index-restore', { recordingIds });
  },
  onUploadRequested: (handler: (request: { savedPath: string }) => void): (() => void) =>
    ipc.on('recorder:upload-requested', (request) => {
      if (isRecord(request) && typeof request.savedPath === 'string') handler(request as { savedPath: string });
    }),
};
