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
      // Reloads the recording's card in chats too, because the URLs in the card may be outdated.
      const isInChat = selectRecorderChatCard(getState(), recordingId) !== undefined;
      if (isInChat) void dispatch(loadRecorderChatCardAsync(recordingId, { force: true }));
      const rowNow = findRow();
      if (rowNow !== row) {
        // The response may be outdated, because the recording was changed in the list during the request. So the
        // recording is loaded again.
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
