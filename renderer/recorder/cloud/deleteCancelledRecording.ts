import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { retryUntilResponse } from '../../server/lostResponses/sendUntilKnown';
import { sessionTokenOf } from '../recorderChecks';
import { cloudItemRemoved } from '../recorderSlice';
import { recorderService } from '../service/recorderService';

/**
 * Deletes the recording that was created for a cancelled upload. Keeps the recording if another upload already uses it.
 * Retries until the server responds, because users often cancel an upload during an outage.
 */
export const deleteCancelledRecording =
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
      // Removes the recording once more, because the library may have been reloaded before the server deleted it.
      if (stillSignedIn() && !isInUse()) dispatch(cloudItemRemoved(recordingId));
    } catch (failure) {
      log.warn('[recorder/upload] could not delete cancelled recording', failure);
    }
  };
