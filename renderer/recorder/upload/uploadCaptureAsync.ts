/*
 * Takes a saved capture through the whole upload: checking the file, creating the recording,
 * sending the media, waiting for processing and recording the result in the host. One job object
 * carries the capture, the run and the store access through these stages, while progress goes to
 * the store as phases. Errors thrown by a stage are caught in one place and become an
 * `uploadFailed` entry, so callers learn the outcome from the store and not from a rejected
 * promise. The shared `activeRecorderUploads` map keeps a second call for the same capture from
 * starting a parallel upload.
 */
import type { CaptureKind } from '../../../common/captureRecords';
import { moveRows } from '../../foundation/inputGuard/movedRows';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { activeRecorderUploads, type UploadRun } from '../captureUploadRuns';
import { refreshRecordingRow } from '../cloud/refreshRecordingRow';
import { sessionTokenOf } from '../recorderChecks';
import { recorderErrorMessage } from '../recorderLabels';
import { selectRecorderEnabled, selectRecorderSettings, selectRecorderUploadAllowed } from '../recorderSelectors';
import { uploadCompleted, uploadFailed, uploadPhaseChanged, uploadProgress, uploadStarted } from '../recorderSlice';
import { recordingWebUrl } from '../service/recorderService';
import { type CaptureDescription, describeCapture } from './describeCapture';
import { prepareRecording } from './prepareRecording';
import { sendMedia } from './sendMedia';
import { UploadFailedError, UploadSteps, UploadStoppedError } from './UploadSteps';
import type { RecordingLink, UploadJob, UploadTarget } from './uploadJob';
import { waitForProcessing } from './waitForProcessing';

const BYTES_A_MB = 1_048_576;

export interface UploadCapture {
  /** Identifies the upload, in the page and in the host. */
  id: string;
  savedPath: string;
  /** Time in the ISO 8601 format. */
  savedAt: string;
  kind: CaptureKind;
  sizeBytes?: number;
  durationMs?: number;
  title?: string;
  thumbnailDataUrl?: string;
  replaceRecordingId?: number;
}

export interface UploadOptions {
  /**
   * Called when the recording's link is known, before the file is uploaded. Not called if the capture has a
   * `replaceRecordingId`, because the link still shows the old file.
   */
  onLinkKnown?: (link: RecordingLink) => void;
  /** Given when the caller has already read the file, because reading a long video takes a while. */
  file?: CaptureDescription;
}

/**
 * Checks the permission first, because describing a long video is slow. A missing description
 * counts as `network`, a missing content type as `format`.
 */
async function readFile({ capture, options, steps, getState }: UploadJob): Promise<CaptureDescription> {
  if (!selectRecorderUploadAllowed(getState())) throw new UploadFailedError('auth');
  const file = options.file ?? (await steps.take('describeMs', () => describeCapture(capture.savedPath)));
  if (!file) throw new UploadFailedError('network');
  if (!file.contentType) throw new UploadFailedError('format');
  const limit = selectRecorderSettings(getState())?.maxUploadSizeMb;
  // A limit that is missing or 0 means that the size isn't checked here. With a limit of 100, a
  // file of exactly 104,857,600 bytes still passes and one byte more fails.
  if (limit && file.sizeBytes > limit * BYTES_A_MB) throw new UploadFailedError('size');
  return file;
}

function reportLinkEarly({ capture, options, steps }: UploadJob, target: UploadTarget): void {
  const { recordingId, url, visibility = 'private', publicUrl } = target;
  if (!options.onLinkKnown || capture.replaceRecordingId !== undefined || !url) return;
  // An error thrown by the callback is only logged, so the upload goes on without the early link.
  try {
    options.onLinkKnown({ url, visibility, ...(publicUrl && { publicUrl }) });
    const { elapsedMs } = steps;
    log.info('[recorder/upload] link available early', { captureId: capture.id, recordingId, elapsedMs });
  } catch (failure) {
    log.warn('[recorder/upload] early link handoff failed', failure);
  }
}

async function upload(job: UploadJob): Promise<void> {
  const { capture, run, steps, dispatch, getState } = job;
  const captureId = capture.id;
  const file = await readFile(job);
  dispatch(uploadProgress({ captureId, loaded: 0, total: file.sizeBytes }));
  dispatch(uploadPhaseChanged({ captureId, phase: 'creating' }));

  // `isFinished` is split off so that the rest can serve as the upload target. When it is true,
  // sending and processing are skipped, and only the bookkeeping below remains.
  const { isFinished, ...prepared } = await prepareRecording(job, file);
  const { recordingId } = prepared;
  let target: UploadTarget = prepared;
  if (!isFinished) {
    dispatch(uploadPhaseChanged({ captureId, phase: 'creating', recordingId, visibility: prepared.visibility }));
    reportLinkEarly(job, prepared);
    target = await sendMedia(job, prepared, file);
    dispatch(uploadPhaseChanged({ captureId, phase: 'processing', visibility: target.visibility }));
    await steps.take('processingMs', () => waitForProcessing(getState, run, recordingId));
  }

  // Falls back to the web address built from the ID when the target has no link. An empty string
  // means that neither gave one.
  const url = target.url || recordingWebUrl(recordingId) || '';
  // Tells the host which recording belongs to the file. Otherwise, the file would count as not uploaded after a
  // restart.
  const { savedPath } = capture;
  const { marksAt } = target;
  await steps.take('sidecarMs', () =>
    platform.recorderBridge.cloudIndexSet({ savedPath, recordingId, url, refresh: true, ...(marksAt && { marksAt }) }),
  );
  // The explicit fields come after the spread, so the `url` worked out above replaces the one in
  // `target`.
  moveRows(() => dispatch(uploadCompleted({ ...target, captureId, recordingId, url })));
  log.info('[recorder/upload] done', { captureId, recordingId });
  const { kind } = capture;
  const outcome = { captureId, recordingId, kind, outcome: 'done', bytes: file.sizeBytes };
  log.info('[recorder/upload] timing', { ...outcome, ...steps.timing });
  // Not awaited, so the upload counts as ended without waiting for the refreshed row.
  void dispatch(refreshRecordingRow(recordingId));
}

function reportFailure({ capture, steps, dispatch }: UploadJob, failure: unknown): void {
  // Anything other than an `UploadFailedError` is wrapped as `network` with the original error as
  // its cause, and is also logged as an error.
  const { reason, cause, serverMessage } =
    failure instanceof UploadFailedError ? failure : new UploadFailedError('network', failure);
  if (!(failure instanceof UploadFailedError)) log.error('[recorder/upload]', failure);
  const captureId = capture.id;
  log.info('[recorder/upload] timing', { captureId, outcome: 'failed', reason, ...steps.failureTiming });
  dispatch(uploadFailed({ captureId, reason, message: serverMessage ?? recorderErrorMessage(cause) }));
}

/**
 * Uploads a capture. The result is in its `UploadEntry`. If the capture is already being uploaded, waits for that
 * upload.
 */
export const uploadCaptureAsync =
  (capture: UploadCapture, options: UploadOptions = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { id: captureId, kind, savedPath, sizeBytes = 0 } = capture;
    // Returns without creating an entry, so callers must be prepared to find none.
    if (!selectRecorderEnabled(getState()) || !sessionTokenOf(getState)) return;
    const running = activeRecorderUploads.get(captureId);
    // The second caller's `options` are ignored: its `onLinkKnown` is never called. Nothing is
    // awaited between this lookup and the `set` below, so two calls can't both get past it.
    if (running) return running.ended;

    let end = () => {};
    // The executor runs at once, so `end` is the real resolver before the run is registered. The
    // promise never rejects, even when the upload fails.
    const ended = new Promise<void>((resolve) => {
      end = resolve;
    });
    const run: UploadRun = { cancelled: false, recordingId: null, ownsRecording: false, ended };
    activeRecorderUploads.set(captureId, run);
    const stillSignedIn = whileSignedIn(getState);
    const ownToken = () => {
      if (!stillSignedIn()) throw new UploadStoppedError();
      return sessionTokenOf(getState);
    };
    const job: UploadJob = { capture, options, run, steps: new UploadSteps(run), dispatch, getState, ownToken };
    // The total is 0 if the caller gave no size. `upload` sets the measured size once the file has
    // been read.
    dispatch(uploadStarted({ captureId, savedPath, total: sizeBytes }));
    log.info('[recorder/upload] started', { captureId, kind });
    try {
      await upload(job);
    } catch (failure) {
      // A stopped upload, for example after a sign-out, isn't reported as failed.
      if (!(failure instanceof UploadStoppedError)) reportFailure(job, failure);
    } finally {
      // Removes the entry only if it still belongs to this run, so a newer run under the same ID
      // stays registered.
      if (activeRecorderUploads.get(captureId) === run) activeRecorderUploads.delete(captureId);
      end();
    }
  };
