import { annotationsSavedAt } from '../../../common/annotationsFile';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import { sleep } from '../../foundation/utils/timing';
import { activeRecorderUploads } from '../captureUploadRuns';
import { deleteCancelledRecording } from '../cloud/deleteCancelledRecording';
import { areAnnotationsDifferent } from '../cloud/fetchCloudAnnotationsAsync';
import { normalizeRecordingVisibility } from '../recorderLabels';
import { uploadCancelled } from '../recorderSlice';
import { findRecording } from '../service/findRecording';
import type { Recording } from '../service/recorderRecords';
import { recorderService, recordingWebUrl } from '../service/recorderService';
import { type CaptureDescription, describeCapture } from './describeCapture';
import { areOwnAnnotations } from './sendAnnotations';
import { UploadFailedError, UploadStoppedError } from './UploadSteps';
import { uploadFailureReason } from './uploadFailures';
import type { UploadJob, UploadTarget } from './uploadJob';

interface PreparedRecording extends UploadTarget {
  /** True when the capture was already uploaded completely, so that its file needn't be uploaded again. */
  isFinished: boolean;
}

function asCreateFailure(failure: unknown): UploadFailedError {
  log.error('[recorder/upload] create failed', failure);
  return new UploadFailedError(uploadFailureReason(failure), failure);
}

async function createRecording({ capture, run, dispatch, getState }: UploadJob, token: string) {
  const stillSignedIn = whileSignedIn(getState);
  const response = await recorderService.createRecording(token, {
    kind: capture.kind === 'image' ? 'screenshot' : 'video',
    clientCaptureId: capture.id,
    title: capture.title,
    capturedAt: capture.savedAt,
    durationMs: capture.durationMs,
    metadata: { source_app: 'vuzirodez-desktop' },
  });
  const { recording, existing } = response;
  run.recordingId = recording.id;
  run.ownsRecording = !existing;
  // If the user has cancelled the upload while the recording was being created, the recording is deleted now.
  if (run.cancelled && !existing && stillSignedIn()) void dispatch(deleteCancelledRecording(recording.id));
  return response;
}

function targetOf(recording: Recording): UploadTarget {
  const isScreenshot = recording.kind === 'screenshot';
  return {
    recordingId: recording.id,
    url: recording.web_url || recordingWebUrl(recording.id),
    visibility: normalizeRecordingVisibility(recording.visibility),
    publicUrl: recording.public_url || undefined,
    hasEarlierMarks: isScreenshot && recording.has_annotations === true,
    hasEarlierPoster: isScreenshot && Boolean(recording.thumbnail_url),
  };
}

const LONGEST_WAIT_FOR_OTHERS_MS = 30_000;

/** Waits until earlier versions of this capture are uploaded. Otherwise, they could overwrite the new version. */
async function afterOthers({ capture, run, steps, getState }: UploadJob): Promise<void> {
  const { uploads } = getState().recorder;
  const runs = [...activeRecorderUploads];
  const place = runs.findIndex(([, other]) => other === run);
  // Waits only for uploads that began earlier. Otherwise, two uploads would wait for each other.
  const others = runs
    .slice(0, place)
    .filter(
      ([id, { recordingId }]) =>
        uploads[id]?.savedPath === capture.savedPath || recordingId === capture.replaceRecordingId,
    );
  if (others.length === 0) return;
  const allEnded = Promise.all(others.map(([, { ended }]) => ended));
  await steps.take('createMs', () => Promise.race([allEnded, sleep(LONGEST_WAIT_FOR_OTHERS_MS)]));
}

/**
 * Returns the recording of an earlier upload of the same file, so that its link keeps working. For a video, only if the
 * earlier upload has failed.
 */
function earlierRecordingId({ capture, getState }: UploadJob): number | undefined {
  const earlier = Object.values(getState().recorder.uploads).findLast(
    (entry) => entry.savedPath === capture.savedPath && entry.captureId !== capture.id && entry.recordingId,
  );
  const isLeft = capture.kind === 'image' ? earlier?.phase !== 'cancelled' : earlier?.phase === 'failed';
  return isLeft ? earlier?.recordingId : undefined;
}

/** True when the recording's annotations may have changed since this device last uploaded or opened them. */
async function isChangedMeanwhile({ capture }: UploadJob, { annotations_url: address }: Recording): Promise<boolean> {
  if (!address) return false;
  const text = await platform.recorderBridge.fetchAnnotationsBundle(address);
  const savedAt = text && annotationsSavedAt(text);
  // Annotations that this version of the app can't read may be somebody else's. So the user must confirm before they
  // are replaced.
  if (!savedAt) return true;
  if (await areOwnAnnotations(savedAt, capture)) return false;
  // Another upload of this screenshot may have ended in the meantime, so the time of the last upload is read again.
  return areAnnotationsDifferent(savedAt, (await describeCapture(capture.savedPath))?.cloud ?? {});
}

/**
 * Returns the recording to which the capture is uploaded: the one that contains an earlier version of the capture, or
 * else a new one.
 */
export async function prepareRecording(job: UploadJob, { cloud }: CaptureDescription): Promise<PreparedRecording> {
  const { capture, run, steps, dispatch, ownToken } = job;
  const isImage = capture.kind === 'image';
  await afterOthers(job);
  const ownId = capture.replaceRecordingId ?? earlierRecordingId(job);
  const knownId = ownId ?? (isImage ? cloud?.recordingId : undefined);
  const known =
    knownId !== undefined &&
    (await steps.take('createMs', () =>
      findRecording(ownToken(), knownId).catch((failure) => {
        throw asCreateFailure(failure);
      }),
    ));
  if (known && (ownId !== undefined || known.can_edit !== false)) {
    const mayReplace = async () =>
      !isImage || !(await isChangedMeanwhile(job, known)) || platform.recorderBridge.askToReplace();
    if (!(await steps.take('createMs', mayReplace))) {
      dispatch(uploadCancelled({ captureId: capture.id }));
      throw new UploadStoppedError();
    }
    run.recordingId = known.id;
    log.info('[recorder/upload] replacing media on recording', { recordingId: known.id });
    return { ...targetOf(known), isFinished: false };
  }
  const { recording, existing } = await steps.take('createMs', () =>
    createRecording(job, ownToken()).catch((failure) => {
      throw asCreateFailure(failure);
    }),
  );
  const target = targetOf(recording);
  return { ...target, isFinished: existing && recording.status === 'ready' && Boolean(target.url) };
}
