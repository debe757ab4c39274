import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { sessionTokenOf } from '../recorderChecks';
import { cloudItemRemoved } from '../recorderSlice';
import { recorderService } from '../service/recorderService';

/** Deletes the recording that was made for an upload which has been stopped. */
export const takeBackRecording =
  (recordingId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(cloudItemRemoved(recordingId));
    try {
      await recorderService.deleteRecording(sessionTokenOf(getState), recordingId);
      // The library may have been read meanwhile.
      if (stillSignedIn()) dispatch(cloudItemRemoved(recordingId));
    } catch (failure) {
      log.warn('[recorder/upload] could not delete cancelled recording', failure);
    }
  };
