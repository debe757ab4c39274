import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryUntilResponse } from '../../server/lostResponses/sendUntilKnown';
import { sessionTokenOf } from '../recorderChecks';
import { cloudItemRemoved } from '../recorderSlice';
import { recorderService } from '../service/recorderService';

/**
 * Deletes the recording that was created for a cancelled upload. Retries until the server responds, because users often
 * cancel when it doesn't. A recording that another upload of the same capture uses is kept.
 */
export const takeBackRecording =
  (recordingId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const isInUse = () =>
      Object.values(getState().recorder.uploads).some(
        (entry) => entry.recordingId === recordingId && entry.phase !== 'cancelled',
      );
    dispatch(cloudItemRemoved(recordingId));
    try {
      await retryUntilResponse(async () => {
        if (!isInUse()) await recorderService.deleteRecording(sessionTokenOf(getState), recordingId);
      });
      // The library may have been loaded again before the server deleted the recording. Its list then still contains
      // the recording, so the recording is removed again.
      if (stillSignedIn() && !isInUse()) dispatch(cloudItemRemoved(recordingId));
    } catch (failure) {
      log.warn('[recorder/upload] could not delete cancelled recording', failure);
    }
  };
