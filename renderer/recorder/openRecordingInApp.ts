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
