import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { stopUploadRun } from '../captureUploadRuns';
import { sessionTokenOf } from '../recorderChecks';
import { uploadCancelled } from '../recorderSlice';
import { recorderService } from '../service/recorderService';

/** Stops a running upload, and takes back the recording that was made for it. */
export const cancelCaptureUploadAsync =
  (captureId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const run = stopUploadRun(captureId);
    if (!run) return;
    dispatch(uploadCancelled({ captureId }));
    if (run.recordingId === null || !run.ownsRecording) return;
    try {
      await recorderService.deleteRecording(sessionTokenOf(getState), run.recordingId);
    } catch (failure) {
      log.error('[recorder/upload] could not delete cancelled recording', failure);
    }
  };
