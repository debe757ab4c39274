import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { sessionTokenOf } from '../recorderChecks';
import { cloudItemUpserted } from '../recorderSlice';
import { recorderService } from '../service/recorderService';

/** Reads a recording anew for the library: that it has become ready is told without its picture and its owner. */
export const refreshRecordingRow =
  (recordingId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const recording = await recorderService.getRecording(sessionTokenOf(getState), recordingId);
      if (stillSignedIn() && !recording.deleted) dispatch(cloudItemUpserted(recording));
    } catch (failure) {
      log.warn('[recorder/upload] cloud row refresh failed', failure);
    }
  };
