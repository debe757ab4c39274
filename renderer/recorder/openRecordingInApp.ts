import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { selectRecorderEnabled } from './recorderSelectors';
import { viewerRequested } from './recorderSlice';

/** Opens a recording in the library's viewer. Returns false when the user doesn't have the recorder. */
export const openRecordingInApp =
  (recordingId: number): AppThunk<boolean> =>
  (dispatch, getState) => {
    if (!selectRecorderEnabled(getState())) return false;
    dispatch(navigationSliceActions.toggleClipsPanel(true));
    dispatch(viewerRequested(recordingId));
    return true;
  };

/**
 * Returns the ID for a notification about a recording. It contains the recording's ID, because a click reports only the
 * notification's ID. Notifications about messages have the chat's ID instead.
 */
export const recordingNoticeId = (recordingId: number): string => `recording-${recordingId}`;

/** Opens the recording of a clicked notification. Returns false for other notifications. */
export const openNoticedRecording =
  (noticeId: unknown): AppThunk<boolean> =>
  (dispatch) => {
    const [, recordingId] = /^recording-(\d+)$/.exec(String(noticeId)) ?? [];
    if (recordingId) dispatch(openRecordingInApp(Number(recordingId)));
    return recordingId !== undefined;
  };
