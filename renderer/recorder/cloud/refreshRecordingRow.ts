import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { loadRecorderChatCardAsync } from '../chatCard/loadRecorderChatCardAsync';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderChatCard, selectRecorderCloud } from '../recorderSelectors';
import { cloudItemRemoved, cloudItemUpserted } from '../recorderSlice';
import { findRecording } from '../service/findRecording';

/** Reloads a recording in the library. Adds it if it is new, and removes it if it was deleted. */
export const refreshRecordingRow =
  (recordingId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const findRow = () => selectRecorderCloud(getState()).items.find(({ id }) => id === recordingId);
    const row = findRow();
    try {
      const recording = await findRecording(sessionTokenOf(getState), recordingId);
      if (!stillSignedIn()) return;
      // Messages with this recording still use its old URLs, so their cards load the recording again.
      const isInChat = selectRecorderChatCard(getState(), recordingId) !== undefined;
      if (isInChat) void dispatch(loadRecorderChatCardAsync(recordingId, { force: true }));
      const rowNow = findRow();
      if (rowNow !== row) {
        // The recording's row in the library has changed during the request, so the response may be outdated. The
        // recording is loaded again, unless its row was removed.
        if (rowNow) await dispatch(refreshRecordingRow(recordingId));
      } else if (recording) dispatch(cloudItemUpserted(recording));
      else {
        if (selectRecorderCloud(getState()).filter.scope !== 'deleted') dispatch(cloudItemRemoved(recordingId));
        await platform.recorderBridge.cloudIndexRemove(recordingId);
      }
    } catch (failure) {
      log.warn('[recorder/upload] cloud row refresh failed', failure);
    }
  };
