import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { UploadRun } from '../captureUploadRuns';
import type { RecordingVisibility } from '../service/recorderRecords';
import type { UploadSteps } from './UploadSteps';
import type { UploadCapture, UploadOptions } from './uploadCaptureAsync';

export interface RecordingLink {
  url: string;
  visibility: RecordingVisibility;
  publicUrl?: string;
}

export interface UploadJob {
  capture: UploadCapture;
  options: UploadOptions;
  run: UploadRun;
  steps: UploadSteps;
  dispatch: AppDispatch;
  getState: () => RootState;
  /**
   * Returns the session token of the user who started the upload. Throws after a sign-out, so that nothing is uploaded
   * for the next user.
   */
  ownToken: () => string;
}

export interface UploadTarget extends Partial<RecordingLink> {
  recordingId: number;
  /**
   * True when the recording already has annotations, which must be replaced. `hasEarlierPoster` says the same about its
   * preview image.
   */
  hasEarlierMarks?: boolean;
  hasEarlierPoster?: boolean;
  /** Time at which the annotations on the server were saved. */
  marksAt?: string;
}
