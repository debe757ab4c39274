import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { selectRecorderEnabled } from './recorderSelectors';
import { viewerRequested } from './recorderSlice';

/** Opens a recording in the library's viewer. Returns false when the user can't use the recorder. */
export const openRecordingInApp =
  (recordingId: number): AppThunk<boolean> =>
  (dispatch, getState) => {
    if (!selectRecorderEnabled(getState())) return false;
    dispatch(navigationSliceActions.toggleClipsPanel(true));
    dispatch(viewerRequested(recordingId));
    return true;
  };

/**
 * Returns the ID of a notification about a recording. It contains the recording's ID, because a click on the
 * notification reports nothing else.
 */
export const recordingNoticeId = (recordingId: number): string => `recording-${recordingId}`;

/**
 * Opens the recording when the user clicks a notification about it. Returns false when the notification isn't about a
 * recording.
 */
export const openRecordingFromNotification =
  (noticeId: unknown): AppThunk<boolean> =>
  (dispatch) => {
    const [, recordingId] = /^recording-(\d+)$/.exec(String(noticeId)) ?? [];
    if (recordingId) dispatch(openRecordingInApp(Number(recordingId)));
    return recordingId !== undefined;
  };
