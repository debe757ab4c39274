import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { fileNameOf } from '../captureFileTypes';
import { recorderUploadFailureText } from '../library/RecorderUploadStatus';
import { type UploadCapture, uploadCaptureAsync } from './uploadCaptureAsync';

/** The cards of the panel tell how an upload went. Who has left them meanwhile hears of a failure all the same. */
export const uploadFromPanel =
  (capture: UploadCapture): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    await dispatch(uploadCaptureAsync(capture));
    const { recorder, navigation } = getState();
    const upload = recorder.uploads[capture.id];
    if (upload?.phase !== 'failed' || navigation.showClipsPanel || !stillSignedIn()) return;
    showToast(`${fileNameOf(capture.savedPath)}: ${recorderUploadFailureText(upload)}`, 'error');
  };
