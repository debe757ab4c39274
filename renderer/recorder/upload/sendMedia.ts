import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { throttle } from '../../foundation/utils/timing';
import { fileNameOf } from '../captureFileTypes';
import { recordingFinalStatus } from '../captureUploadRuns';
import { normalizeVisibility } from '../recorderLabels';
import { uploadPhaseChanged, uploadProgress } from '../recorderSlice';
import { recorderService } from '../service/recorderService';
import type { CaptureDescription } from './describeCapture';
import { sendAnnotations, sendPoster } from './sendAnnotations';
import { UploadFailedError } from './UploadSteps';
import { uploadFailureReason } from './uploadFailures';
import type { UploadJob, UploadTarget } from './uploadJob';

const PROGRESS_EVERY_MS = 100;

const urlHost = (address: string): string | undefined => (URL.canParse(address) ? new URL(address).host : undefined);

const asUploadFailure = (request: string) => (failure: unknown) => {
  log.error(`[recorder/upload] ${request} failed`, failure);
  throw new UploadFailedError(uploadFailureReason(failure), failure);
};

type UploadSlot = Awaited<ReturnType<typeof recorderService.uploadInit>>;

/** The host uploads the file, so that its content doesn't pass through the page. */
async function transfer({ capture, dispatch }: UploadJob, { url, headers }: UploadSlot): Promise<void> {
  // The host reports the progress after every 256 KB. With a fast connection, this would render the page too often.
  const showProgress = throttle((loaded: number, total: number) => {
    dispatch(uploadProgress({ captureId: capture.id, loaded, total }));
  }, PROGRESS_EVERY_MS);
  const stopListening = platform.recorderBridge.onUploadProgress(({ uploadId, loaded, total }) => {
    if (uploadId === capture.id) showProgress(loaded, total);
  });
  try {
    await platform.recorderBridge.uploadStart({ uploadId: capture.id, savedPath: capture.savedPath, url, headers });
  } catch (failure) {
    log.error('[recorder/upload] PUT failed', failure);
    throw new UploadFailedError('network', failure);
  } finally {
    stopListening();
  }
}

/** Uploads the file with its preview and annotations. Returns the recording with the server's new data. */
export async function sendMedia(job: UploadJob, target: UploadTarget, file: CaptureDescription): Promise<UploadTarget> {
  const { capture, steps, dispatch, ownToken } = job;
  const { recordingId } = target;
  const captureId = capture.id;

  const slot = await steps.take('initMs', () =>
    recorderService
      .uploadInit(ownToken(), recordingId, {
        filename: fileNameOf(capture.savedPath) || 'capture',
        contentType: file.contentType as string,
        byteSize: file.sizeBytes,
        checksum: file.checksum,
      })
      .catch(asUploadFailure('init')),
  );
  steps.putHost = urlHost(slot.url);
  dispatch(uploadPhaseChanged({ captureId, phase: 'uploading' }));
  await steps.take('putMs', () => transfer(job, slot));

  dispatch(uploadPhaseChanged({ captureId, phase: 'finalizing' }));
  const { hasEarlierMarks = false, hasEarlierPoster = false } = target;
  if (!hasEarlierPoster) await steps.take('posterMs', () => sendPoster(job, target));
  // Forgets that the recording was ready, because this status belongs to its previous file.
  recordingFinalStatus.delete(recordingId);
  const complete = () =>
    recorderService.uploadComplete(ownToken(), recordingId, slot.signedBlobId).catch(asUploadFailure('complete'));
  // Replaces the old annotations first, because they may contain what the new image hides. If that fails, the old image
  // stays too. All this is one step, so that cancelling the upload can't stop it halfway.
  const { recording, newMarksAt } = await steps.take('completeMs', async () => {
    const newMarksAt = hasEarlierMarks ? await sendAnnotations(job, target) : undefined;
    const recording = await complete();
    if (hasEarlierPoster) await sendPoster(job, target);
    return { recording, newMarksAt };
  });
  const isFirst = capture.kind === 'image' && !hasEarlierMarks;
  const marksAt = isFirst ? await steps.take('annotationsMs', () => sendAnnotations(job, target)) : newMarksAt;
  return {
    recordingId,
    url: recording.web_url || target.url,
    visibility: normalizeVisibility(recording.visibility) ?? target.visibility,
    publicUrl: recording.public_url || target.publicUrl,
    marksAt,
  };
}
