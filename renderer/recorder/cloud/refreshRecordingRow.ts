import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { loadRecorderChatCardAsync } from '../chatCard/loadRecorderChatCardAsync';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderChatCard, selectRecorderCloud } from '../recorderSelectors';
import { cloudItemRemoved, cloudItemUpserted } from '../recorderSlice';
import { findRecording } from '../service/findRecording';

/** Reads a recording anew for the library, which may not know it yet. One that was deleted meanwhile leaves it. */
export const refreshRecordingRow =
  (recordingId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const findRow = () => selectRecorderCloud(getState()).items.find(({ id }) => id === recordingId);
    const row = findRow();
    try {
      const recording = await findRecording(sessionTokenOf(getState), recordingId);
      if (!stillSignedIn()) return;
      // A message that shows it has the addresses of what it was before.
      const isInChat = selectRecorderChatCard(getState(), recordingId) !== undefined;
      if (isInChat) void dispatch(loadRecorderChatCardAsync(recordingId, { force: true }));
      const rowNow = findRow();
      if (rowNow !== row) {
        // Whatever has changed it knows more than this answer, and one that has left the list doesn't come back.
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
