import { focusReturned } from '../../foundation/controls/returnedRow';
import { moveRows } from '../../foundation/inputGuard/movedRows';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { hideToast, showToast } from '../../foundation/utils/showToast';
import { sendOrFind } from '../../server/lostResponses/sendOrFind';
import { sessionTokenOf } from '../recorderChecks';
import { recorderErrorMessage } from '../recorderLabels';
import { selectRecorderCloud } from '../recorderSelectors';
import { cloudItemRemoved } from '../recorderSlice';
import { changeInOrder } from '../recordingActions';
import { findRecording } from '../service/findRecording';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';
import { loadCloudRecordingsAsync } from './loadCloudRecordingsAsync';
import { applyRecordingChange, refreshAfterLoad } from './refreshRecordingRow';

const UNDO_MS = 6000;
let lastToast = '';

/** Moves a recording to the recycle bin. Also succeeds if the server has done this, but its response was lost. */
const remove = (token: string, recordingId: number) =>
  sendOrFind<unknown>(
    () => recorderService.deleteRecording(token, recordingId),
    async () => (await findRecording(token, recordingId)) === null || null,
  );

/** Moves a recording to the recycle bin, and shows a toast with an Undo button. */
export const deleteRecordingAsync =
  (recordingId: number): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token) return false;
    const stillSignedIn = whileSignedIn(getState);
    const item = getState().recorder.cloud.items.find(({ id }) => id === recordingId);
    try {
      await changeInOrder(recordingId, () => remove(token, recordingId));
    } catch (failure) {
      log.error('[recorder/delete]', failure);
      if (stillSignedIn()) showToast(recorderErrorMessage(failure) ?? 'recorder_delete_failed', 'error');
      return false;
    }
    if (!stillSignedIn()) return true;
    moveRows(() => dispatch(cloudItemRemoved(recordingId)));
    refreshAfterLoad(getState, recordingId);
    // If the user has opened the recycle bin during the request, the recording must be in the list.
    if (selectRecorderCloud(getState()).filter.scope === 'deleted') void dispatch(loadCloudRecordingsAsync());
    const savedPaths = await platform.recorderBridge.cloudIndexRemove(recordingId);
    const undo = () => void dispatch(undoDeleteRecordingAsync(recordingId, item?.web_url, savedPaths));
    // Otherwise, the toasts of several deletions would cover the "…" buttons in the first row of the library. The user's
    // next click there could then hit Undo.
    hideToast(lastToast);
    lastToast = showToast('recorder_moved_to_recycle_bin', 'success', {
      autoClose: UNDO_MS,
      action: { label: 'toast_undo', onClick: undo },
    });
    return true;
  };

/** Restores a recording from the recycle bin. Also succeeds if the server has done this, but its response was lost. */
const restore = (token: string, recordingId: number): Promise<Recording> =>
  sendOrFind(
    () => recorderService.restoreRecording(token, recordingId),
    () => findRecording(token, recordingId),
  );

/**
 * Restores a recording from the recycle bin, and then runs `after`. `operation` names the caller in the log. Resolves
 * with true when the recording was restored.
 */
const restoreWith =
  (
    recordingId: number,
    operation: string,
    after: (recording: Recording) => Promise<void>,
  ): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token) return false;
    const stillSignedIn = whileSignedIn(getState);
    try {
      const recording = await restore(token, recordingId);
      if (!stillSignedIn()) return true;
      applyRecordingChange(dispatch, getState, recording);
      refreshAfterLoad(getState, recordingId);
      showToast('recorder_restored', 'success');
      await after(recording);
      return true;
    } catch (failure) {
      log.error(`[recorder/${operation}]`, failure);
      if (stillSignedIn()) showToast(recorderErrorMessage(failure) ?? 'recorder_restore_failed', 'error');
      return false;
    }
  };

/** Restores a deleted recording. Its captures on this device then count as uploaded again. */
const undoDeleteRecordingAsync = (recordingId: number, webUrl?: string | null, savedPaths: readonly string[] = []) =>
  restoreWith(recordingId, 'undoDelete', async (recording) => {
    focusReturned('recording', recordingId);
    const url = webUrl || recording.web_url;
    for (const savedPath of url ? savedPaths : []) {
      const refresh = savedPath === savedPaths.at(-1);
      await platform.recorderBridge.cloudIndexSet({ savedPath, recordingId, url, ...(refresh && { refresh }) });
    }
  });

export const restoreCloudRecordingAsync = (recordingId: number) =>
  restoreWith(recordingId, 'restore', () => platform.recorderBridge.cloudIndexRestore([recordingId]));
