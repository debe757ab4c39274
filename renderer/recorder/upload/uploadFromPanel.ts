import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { fileNameOf } from '../captureFileTypes';
import { recorderUploadFailureText } from '../library/RecorderUploadStatus';
import { type UploadCapture, uploadCaptureAsync } from './uploadCaptureAsync';

/**
 * Uploads a capture from the Clips panel. If the panel is closed when the upload fails, a toast reports the failure.
 */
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
