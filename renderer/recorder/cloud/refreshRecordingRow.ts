import { moveRows } from '../../foundation/inputGuard/movedRows';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { loadRecorderChatCardAsync } from '../chatCard/loadRecorderChatCardAsync';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderChatCard, selectRecorderCloud } from '../recorderSelectors';
import { cloudItemRemoved, cloudItemUpserted } from '../recorderSlice';
import { findRecording } from '../service/findRecording';
import type { Recording } from '../service/recorderRecords';

/** Recordings that have changed while the library was loading. */
export const changedDuringLoad = new Set<number>();
atSessionEnd(() => changedDuringLoad.clear());

/**
 * Called when a recording has changed. If the library is loading, its response may contain the old data, so the recording
 * is loaded again afterwards.
 */
export function refreshAfterLoad(getState: () => RootState, recordingId: number): void {
  if (selectRecorderCloud(getState()).phase === 'loading') changedDuringLoad.add(recordingId);
}

/** Shows a restored recording in the list, or removes it if the list is the recycle bin. */
export function applyRecordingChange(dispatch: AppDispatch, getState: () => RootState, recording: Recording): void {
  const { filter, items } = getState().recorder.cloud;
  if (filter.scope !== 'deleted') moveRows(() => dispatch(cloudItemUpserted(recording)));
  // A new recording isn't in the recycle bin. `cloudItemRemoved` would forget its upload, so that its video could no
  // longer be sent to a chat.
  else if (items.some(({ id }) => id === recording.id)) moveRows(() => dispatch(cloudItemRemoved(recording.id)));
}

/** Reloads a recording in the library. Adds it if it is new, and removes it if it was deleted. */
export const refreshRecordingRow =
  (recordingId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const findRow = () => selectRecorderCloud(getState()).items.find(({ id }) => id === recordingId);
    const row = findRow();
    refreshAfterLoad(getState, recordingId);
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
      } else if (recording) applyRecordingChange(dispatch, getState, recording);
      else {
        if (selectRecorderCloud(getState()).filter.scope !== 'deleted') dispatch(cloudItemRemoved(recordingId));
        await platform.recorderBridge.cloudIndexRemove(recordingId);
      }
    } catch (failure) {
      log.warn('[recorder/upload] cloud row refresh failed', failure);
    }
  };
