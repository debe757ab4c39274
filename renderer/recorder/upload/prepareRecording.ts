import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import { takeBackRecording } from '../cloud/takeBackRecording';
import { sessionTokenOf } from '../recorderChecks';
import { normalizeRecordingVisibility } from '../recorderLabels';
import { findRecording } from '../service/findRecording';
import type { Recording } from '../service/recorderRecords';
import { recorderService, recordingWebUrl } from '../service/recorderService';
import { UploadFailedError } from './UploadSteps';
import { uploadFailureReason } from './uploadFailures';
import type { UploadJob, UploadTarget } from './uploadJob';

interface PreparedRecording extends UploadTarget {
  /** An earlier upload of this capture has come to its end. */
  isFinished: boolean;
}

function asCreateFailure(failure: unknown): UploadFailedError {
  log.error('[recorder/upload] create failed', failure);
  return new UploadFailedError(uploadFailureReason(failure), failure);
}

async function createRecording({ capture, run, dispatch, getState }: UploadJob) {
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
  // The recording was made while the person stopped the upload, and they could not know of it yet.
  if (run.cancelled && !existing && stillSignedIn()) void dispatch(takeBackRecording(recording.id));
  return answer;
}

const targetOf = (recording: Recording): UploadTarget => ({
  recordingId: recording.id,
  url: recording.web_url || recordingWebUrl(recording.id),
  visibility: normalizeRecordingVisibility(recording.visibility),
  publicUrl: recording.public_url || undefined,
});

/** What a failed upload has left on the server of a capture that was edited since: its link may be in a chat already. */
function begunRecordingId({ capture, getState }: UploadJob): number | undefined {
  const earlier = Object.values(getState().recorder.uploads).findLast(
    (entry) => entry.savedPath === capture.savedPath && entry.captureId !== capture.id && entry.recordingId,
  );
  return earlier?.phase === 'failed' ? earlier.recordingId : undefined;
}

/**
 * The recording that the capture goes into: the one whose media it replaces, or one that was begun for it. A new one, when
 * there is none or somebody has deleted it meanwhile.
 */
export async function prepareRecording(job: UploadJob): Promise<PreparedRecording> {
  const { capture, run, steps, getState } = job;
  const knownId = capture.replaceRecordingId ?? begunRecordingId(job);
  const known =
    knownId !== undefined &&
    (await steps.take('createMs', () =>
      findRecording(sessionTokenOf(getState), knownId).catch((failure) => {
        throw asCreateFailure(failure);
      }),
    ));
  if (known) {
    run.recordingId = known.id;
    log.info('[recorder/upload] replacing media on recording', { recordingId: known.id });
    return { ...targetOf(known), isFinished: false };
  }
  const { recording, existing } = await steps.take('createMs', () =>
    createRecording(job).catch((failure) => {
      throw asCreateFailure(failure);
    }),
  );
  const target = targetOf(recording);
  return { ...target, isFinished: existing && recording.status === 'ready' && Boolean(target.url) };
}
