import type { AppThunk } from '../../foundation/store/store';
import { stopUploadRun } from '../captureUploadRuns';
import { deleteCancelledRecording } from '../cloud/deleteCancelledRecording';
import { uploadCancelled } from '../recorderSlice';

/** Cancels an upload and deletes the recording that was created for it. */
export const cancelCaptureUploadAsync =
  (captureId: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const run = stopUploadRun(captureId);
    if (!run) return;
    dispatch(uploadCancelled({ captureId }));
    if (run.recordingId !== null && run.ownsRecording) await dispatch(deleteCancelledRecording(run.recordingId));
  };
