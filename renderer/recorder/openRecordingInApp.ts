import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { selectRecorderEnabled } from './recorderSelectors';
import { viewerRequested } from './recorderSlice';

/** Shows a recording in the library's viewer. False for people without the recorder. */
export const openRecordingInApp =
  (recordingId: number): AppThunk<boolean> =>
  (dispatch, getState) => {
    if (!selectRecorderEnabled(getState())) return false;
    dispatch(navigationSliceActions.toggleClipsPanel(true));
    dispatch(viewerRequested(recordingId));
    return true;
  };

/** Of a notification, a click brings back only the id of its chat: for one about a recording this stands there. */
export const recordingNoticeId = (recordingId: number): string => `recording-${recordingId}`;

/** False for any other notification. */
export const openNoticedRecording =
  (noticeId: unknown): AppThunk<boolean> =>
  (dispatch) => {
    const [, recordingId] = /^recording-(\d+)$/.exec(String(noticeId)) ?? [];
    if (recordingId) dispatch(openRecordingInApp(Number(recordingId)));
    return recordingId !== undefined;
  };
