import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { untilAnswered } from '../../server/lostAnswers/sendUntilKnown';
import { sessionTokenOf } from '../recorderChecks';
import { cloudItemRemoved } from '../recorderSlice';
import { recorderService } from '../service/recorderService';

/**
 * Deletes the recording that was made for an upload which has been stopped, often because the server doesn't answer: it is
 * asked until it does. Another upload of the same capture goes into the same recording.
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
      await untilAnswered(async () => {
        if (!isInUse()) await recorderService.deleteRecording(sessionTokenOf(getState), recordingId);
      });
      // The library may have been read meanwhile.
      if (stillSignedIn() && !isInUse()) dispatch(cloudItemRemoved(recordingId));
    } catch (failure) {
      log.warn('[recorder/upload] could not delete cancelled recording', failure);
    }
  };
