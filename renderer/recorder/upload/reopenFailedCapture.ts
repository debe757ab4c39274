/*
 * Puts a capture whose upload has failed back into its editor. `reopenFailedCapture` calls
 * `reopen`, which chooses the video or the image editor by `kind` and returns false when an image
 * can't be read. Success, an unreadable image and an exception are told apart only in the log: the
 * caller gets no result and no rejection.
 */
import type { SendTarget } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import type { RootState } from '../../foundation/store/store';
import { copyCaptureToClipboardEnabled } from '../../screencapture/capturePreferences';
import { readCaptureSettings } from '../../screencapture/captureSettings';
import { fileNameOf } from '../captureFileTypes';
import { selectRecorderUploadAllowed } from '../recorderSelectors';
import type { UploadCapture } from './uploadCaptureAsync';

async function reopen(getState: () => RootState, capture: UploadCapture, sendTo?: SendTarget): Promise<boolean> {
  const { savedPath, kind, durationMs, replaceRecordingId } = capture;
  const { format, filenameTemplate } = readCaptureSettings();
  const name = fileNameOf(savedPath);
  const recorderEnabled = selectRecorderUploadAllowed(getState());
  // `sendTo` becomes a key only when there is a target, so the editors don't receive it as
  // undefined.
  const shared = { filenameTemplate, alreadySaved: true, recorderEnabled, ...(sendTo && { sendTo }) };
  if (kind === 'video') {
    const video = { ...shared, path: savedPath, name, mode: 'annotate', retryUpload: true } as const;
    // A duration that is missing or 0 is left out.
    await platform.screencapture.openVideoEditor({ ...video, ...(durationMs && { durationMs }) });
    return true;
  }
  const image = await platform.screencapture.readImageFile({ path: savedPath });
  // An image with unreadable annotations is treated like an unreadable file: no editor opens.
  if (!image || image.hasUnreadableAnnotations) {
    log.warn('[recorder/upload] could not read the capture to reopen it', { savedPath });
    return false;
  }
  // The editor gets either `retryUpload` or the recording to replace. Comparing with undefined
  // means that even an id of 0 would count as a recording.
  await platform.screencapture.openImageEditor({
    ...shared,
    image,
    format,
    title: name,
    savedPath,
    ...(replaceRecordingId === undefined ? { retryUpload: true } : { cloudRecordingId: replaceRecordingId }),
    ...(copyCaptureToClipboardEnabled() && { copyOnSave: true }),
  });
  return true;
}

/** Opens the editor again after a failed upload, so that the user can retry. */
export async function reopenFailedCapture(
  getState: () => RootState,
  capture: UploadCapture,
  sendTo?: SendTarget,
): Promise<void> {
  const { kind } = capture;
  try {
    if (await reopen(getState, capture, sendTo))
      log.info('[recorder/upload] reopened the capture after its upload failed', { kind });
  } catch (failure) {
    log.error('[recorder/upload] could not reopen the capture after its upload failed', failure);
  }
}
