/*
 * Connects requests from the recorder's pages to the code that uploads captures, keeps the index
 * of cloud recordings and shows results. An upload puts its abort controller into a shared map,
 * where a cancel message or a newer upload with the same ID finds it. It reports its progress both
 * to the toast and to the page that asked. The final outcome reaches the toast separately, as a
 * quick-save notice. Changes to the index tell the main window to refresh its library.
 */
import type { BrowserWindow } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { handleCapture, noPayload, onCapture } from '../captureHost';
import {
  isCloudIndexRemoveRequest,
  isCloudIndexRestoreRequest,
  isCloudIndexSetRequest,
  isCopyCaptureWithLinkRequest,
  isFetchAnnotationsRequest,
  isSavedPathRequest,
  isUploadCancelRequest,
  isUploadStartRequest,
} from '../payloadChecks';
import { captureSaveRoots } from '../saving/captureFolders';
import { readAnnotationsText } from '../saving/readAnnotations';
import { askToReplace } from './askToReplace';
import { copyCaptureWithLink, fetchAnnotationsBundle, readCaptureImage } from './captureReads';
import { createUploadToast } from './createUploadToast';
import { describeCapture } from './describeCapture';
import { putToPresignedUrl } from './putToPresignedUrl';
import { parseQuickSaveNotice } from './quickSaveNotice';
import {
  indexFolderFor,
  recordUploadStart,
  removeRecorderIndexEntries,
  restoreRecorderIndexEntries,
  setRecorderIndexEntry,
} from './recorderIndex';
import { showQuickSaveBanner } from './showQuickSaveBanner';

/**
 * Uploads in progress, keyed by upload ID. An entry goes away when its upload ends or is
 * cancelled.
 */
const running = new Map<string, AbortController>();

export function installRecorderHandlers(getMainWindow: () => BrowserWindow | null): void {
  const toast = createUploadToast({
    translate: (key) => hostTranslator.__(key),
    getMainWindow,
    fallback: showQuickSaveBanner,
  });
  const handle = <Payload>(
    channel: string,
    test: (value: unknown) => value is Payload,
    run: Parameters<typeof handleCapture<Payload>>[3],
  ) => handleCapture(channel, test, `${channel}: invalid request`, run);
  const tellLibraryChanged = () => getMainWindow()?.webContents.send(channels.libraryChanged);

  handle(channels.recorderDescribeCapture, isSavedPathRequest, ({ savedPath }) => describeCapture(savedPath));

  handle(channels.recorderUploadStart, isUploadStartRequest, async ({ uploadId, ...request }, { sender }) => {
    const upload = new AbortController();
    // If an upload with the same ID is still running, its page has crashed or was reloaded. The new upload replaces it.
    running.get(uploadId)?.abort();
    running.set(uploadId, upload);
    hostLog.info('[recorder] upload start', { uploadId });
    // Must come before the upload reads the file. The index later takes this time as `uploadedAt`,
    // so an edit made during the upload counts as newer than the uploaded version.
    recordUploadStart(request.savedPath);
    const onProgress = (loaded: number, total: number) => {
      toast.progress(uploadId, loaded, total);
      // The page can be gone while its upload continues, and sending to destroyed web contents
      // throws.
      if (!sender.isDestroyed()) sender.send(channels.recorderUploadProgress, { uploadId, loaded, total });
    };
    try {
      const { status } = await putToPresignedUrl({ ...request, uploadId, signal: upload.signal, onProgress });
      hostLog.info('[recorder] upload done', { uploadId, status });
      // Reached only with a status from 200 to 299, because putToPresignedUrl throws for any
      // other. After a failure, the toast gets its error from a notice instead.
      toast.sent(uploadId);
      return { uploadId, status };
    } finally {
      // A replaced upload gets here after the new one has taken its place in the map. Without this
      // comparison it would remove the new controller, and the new upload could no longer be
      // cancelled.
      if (running.get(uploadId) === upload) running.delete(uploadId);
    }
  });

  onCapture(channels.recorderUploadCancel, isUploadCancelRequest, ({ uploadId }) => {
    const upload = running.get(uploadId);
    if (!upload) return;
    hostLog.info('[recorder] upload cancelled', { uploadId });
    running.delete(uploadId);
    upload.abort();
  });

  handle(channels.recorderCloudIndexSet, isCloudIndexSetRequest, async ({ savedPath, refresh, ...entry }) => {
    const { recordingId, url, marksAt } = entry;
    // The upload time and the company aren't passed on from the request: setRecorderIndexEntry
    // fills them in.
    await setRecorderIndexEntry(indexFolderFor(savedPath), savedPath, { recordingId, url, marksAt });
    if (refresh === true) tellLibraryChanged();
    return { ok: true };
  });

  handle(channels.recorderCloudIndexRemove, isCloudIndexRemoveRequest, async ({ recordingId }) => {
    const dropped: string[] = [];
    for (const { folder } of captureSaveRoots())
      dropped.push(...(await removeRecorderIndexEntries(folder, recordingId)));
    if (dropped.length > 0) tellLibraryChanged();
    return { ok: true, dropped };
  });

  handle(channels.recorderCloudIndexRestore, isCloudIndexRestoreRequest, async ({ recordingIds }) => {
    let isChanged = false;
    // The call stands to the left of `||` so that it still runs for the remaining folders after
    // one has changed.
    for (const { folder } of captureSaveRoots())
      isChanged = (await restoreRecorderIndexEntries(folder, recordingIds)) || isChanged;
    if (isChanged) tellLibraryChanged();
    return { ok: true };
  });

  handleCapture(channels.recorderAskToReplace, noPayload, '', askToReplace);
  handle(channels.recorderCopyCaptureWithLink, isCopyCaptureWithLinkRequest, copyCaptureWithLink);
  handle(channels.recorderReadCaptureImage, isSavedPathRequest, ({ savedPath }) => readCaptureImage(savedPath));
  handle(channels.recorderReadAnnotationsBundle, isSavedPathRequest, ({ savedPath }) => readAnnotationsText(savedPath));
  handle(channels.recorderFetchAnnotationsBundle, isFetchAnnotationsRequest, ({ url }) => fetchAnnotationsBundle(url));

  // Accepts any value, so that a malformed notice gets as far as parseQuickSaveNotice and leaves a
  // warning in the log.
  onCapture(
    channels.recorderQuickSaveNotice,
    (_value: unknown): _value is unknown => true,
    (value) => {
      const notice = parseQuickSaveNotice(value);
      if (!notice) {
        hostLog.warn('[recorder] quick-save notice: invalid payload');
        return;
      }
      hostLog.info('[recorder] quick-save notice', notice.phase);
      toast.notice(notice);
    },
  );
}
