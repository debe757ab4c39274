import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import { sessionTokenOf } from '../recorderChecks';
import { normalizeRecordingVisibility } from '../recorderLabels';
import { RecorderApiError } from '../service/RecorderApiError';
import type { Recording } from '../service/recorderRecords';
import { recorderService, recordingWebUrl } from '../service/recorderService';
import { UploadFailedError } from './UploadSteps';
import { uploadFailureReason } from './uploadFailures';
import type { UploadJob, UploadTarget } from './uploadJob';

export interface PreparedRecording extends UploadTarget {
  /** An earlier upload of this capture has come to its end. */
  isFinished: boolean;
}

const HTTP_NOT_FOUND = 404;

function asCreateFailure(failure: unknown): UploadFailedError {
  log.error('[recorder/upload] create failed', failure);
  return new UploadFailedError(uploadFailureReason(failure), failure);
}

async function createRecording({ capture, run, getState }: UploadJob) {
  const token = sessionTokenOf(getState);
  const stillSignedIn = whileSignedIn(getState);
  const answer = await recorderService.createRecording(token, {
    kind: capture.kind === 'image' ? 'screenshot' : 'video',
    clientCaptureId: capture.id,
    title: capture.title,
    capturedAt: capture.savedAt,
    durationMs: capture.durationMs,
    metadata: { source_app: 'vuzirodez-desktop' },
  });
  const { recording, existing } = answer;
  run.recordingId = recording.id;
  run.ownsRecording = !existing;
  // Whoever stopped the upload meanwhile could not know of the recording yet.
  if (run.cancelled && !existing && stillSignedIn()) {
    await recorderService.deleteRecording(sessionTokenOf(getState), recording.id).catch((failure) => {
      log.warn('[recorder/upload] could not delete cancelled recording', failure);
    });
  }
  return answer;
}

const targetOf = (recording: Recording): UploadTarget => ({
  recordingId: recording.id,
  url: recording.web_url || recordingWebUrl(recording.id),
  visibility: normalizeRecordingVisibility(recording.visibility),
  publicUrl: recording.public_url || undefined,
});

/** What a failed upload has left on the server of a capture that was edited since: its link may be in a chat already. */
async function findBegunRecording({ capture, run, steps, getState }: UploadJob): Promise<Recording | null> {
  const earlier = Object.values(getState().recorder.uploads).findLast(
    (entry) => entry.savedPath === capture.savedPath && entry.captureId !== capture.id && entry.recordingId,
  );
  if (earlier?.phase !== 'failed' || !earlier.recordingId) return null;
  const { recordingId } = earlier;
  const recording = await steps.take('createMs', () =>
    recorderService.getRecording(sessionTokenOf(getState), recordingId).catch((failure) => {
      if (failure instanceof RecorderApiError && failure.status === HTTP_NOT_FOUND) return null;
      throw asCreateFailure(failure);
    }),
  );
  if (!recording || recording.deleted) return null;
  run.recordingId = recordingId;
  return recording;
}

/** The recording that the capture goes into: the one whose media it replaces, one that was begun for it, or a new one. */
export async function prepareRecording(job: UploadJob): Promise<PreparedRecording> {
  const { capture, run, steps } = job;
  const { replaceRecordingId } = capture;
  if (replaceRecordingId !== undefined) {
    run.recordingId = replaceRecordingId;
    log.info('[recorder/upload] replacing media on recording', { recordingId: replaceRecordingId });
    return { recordingId: replaceRecordingId, url: recordingWebUrl(replaceRecordingId), isFinished: false };
  }
  const begun = await findBegunRecording(job);
  if (begun) return { ...targetOf(begun), isFinished: false };
  const { recording, existing } = await steps.take('createMs', () =>
    createRecording(job).catch((failure) => {
      throw asCreateFailure(failure);
    }),
  );
  const target = targetOf(recording);
  return { ...target, isFinished: existing && recording.status === 'ready' && Boolean(target.url) };
}
