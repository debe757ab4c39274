import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { preparedUploads } from '../captureUploadRuns';
import { describeCapture } from './describeCapture';
import { uploadCaptureAsync } from './uploadCaptureAsync';

/** Uploads a video so that it can be sent to a chat. Called only if the video isn't being uploaded yet. */
export const uploadVideo =
  (savedPath: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    preparedUploads.add(savedPath);
    const file = await describeCapture(savedPath);
    if (!stillSignedIn()) return;
    preparedUploads.delete(savedPath);
    if (!file) return;
    const { id, savedAt, sizeBytes } = file;
    await dispatch(uploadCaptureAsync({ id, savedPath, savedAt, sizeBytes, kind: 'video' }, { file }));
  };
