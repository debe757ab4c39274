import { type AnnotationsSidecar, parseAnnotationsSidecar } from '../../../common/annotationsFile';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { sessionTokenOf } from '../recorderChecks';
import { recorderErrorMessage } from '../recorderLabels';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';

export interface CloudAnnotations {
  recording: Recording;
  bundle: AnnotationsSidecar;
}

const UNAVAILABLE = 'recorder_annotations_unavailable';

/** What was drawn on a screenshot of the library, and the picture beneath it. Tells the person itself when it can't. */
export const fetchCloudAnnotationsAsync =
  (recordingId: number): AppThunk<Promise<CloudAnnotations | null>> =>
  async (_dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token) return null;
    const stillSignedIn = whileSignedIn(getState);
    try {
      const recording = await recorderService.getRecording(token, recordingId);
      if (!recording.annotations_url) {
        showToast(UNAVAILABLE, 'warning');
        return null;
      }
      const text = await platform.recorderBridge.fetchAnnotationsBundle(recording.annotations_url);
      if (!stillSignedIn()) return null;
      const bundle = text ? parseAnnotationsSidecar(text) : null;
      if (bundle) {
        log.info('[recorder/annotations] bundle fetched', { recordingId, ops: bundle.ops.length });
        return { recording, bundle };
      }
      showToast(UNAVAILABLE, 'error');
    } catch (failure) {
      log.error('[recorder/annotations] detail failed', failure);
      if (stillSignedIn()) showToast(recorderErrorMessage(failure) ?? UNAVAILABLE, 'error');
    }
    return null;
  };
