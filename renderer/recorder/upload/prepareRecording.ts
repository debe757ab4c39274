import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import { sessionTokenOf } from '../recorderChecks';
import { normalizeRecordingVisibility } from '../recorderLabels';
import { recorderService, recordingWebUrl } from '../service/recorderService';
import { UploadFailedError } from './UploadSteps';
import { uploadFailureReason } from './uploadFailures';
import type { UploadJob, UploadTarget } from './uploadJob';

export interface PreparedRecording extends UploadTarget {
  /** An earlier upload of this capture has come to its end. */
  isFinished: boolean;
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

/** The recording that the capture goes into: the one whose media it replaces, or a new one. */
export async function prepareRecording(job: UploadJob): Promise<PreparedRecording> {
  const { capture, run, steps } = job;
  const { replaceRecordingId } = capture;
  if (replaceRecordingId !== undefined) {
    run.recordingId = replaceRecordingId;
    log.info('[recorder/upload] replacing media on recording', { recordingId: replaceRecordingId });
    return { recordingId: replaceRecordingId, url: recordingWebUrl(replaceRecordingId), isFinished: false };
  }
  const { recording, existing } = await steps.take('createMs', () =>
    createRecording(job).catch((failure) => {
      log.error('[recorder/upload] create failed', failure);
      throw new UploadFailedError(uploadFailureReason(failure), failure);
    }),
  );
  const url = recording.web_url || recordingWebUrl(recording.id);
  return {
    recordingId: recording.id,
    url,
    visibility: normalizeRecordingVisibility(recording.visibility),
    publicUrl: recording.public_url || undefined,
    isFinished: existing && recording.status === 'ready' && Boolean(url),
  };
}
