import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { UploadRun } from '../captureUploadRuns';
import type { RecordingVisibility } from '../service/recorderRecords';
import type { UploadSteps } from './UploadSteps';
import type { UploadCapture, UploadOptions } from './uploadCaptureAsync';

/** The addresses of a recording, and who can open it. */
export interface RecordingLink {
  url: string;
  visibility: RecordingVisibility;
  publicUrl?: string;
}

/** Shared by the steps of an upload. */
export interface UploadJob {
  capture: UploadCapture;
  options: UploadOptions;
  run: UploadRun;
  steps: UploadSteps;
  dispatch: AppDispatch;
  getState: () => RootState;
  /**
   * Returns the session token of the user who started the upload. Throws after a sign-out, so that nothing is sent for
   * the next user.
   */
  ownToken: () => string;
}

/** The recording of an upload, with its latest data from the server. */
export interface UploadTarget extends Partial<RecordingLink> {
  recordingId: number;
  /** True when an earlier upload has left marks there, which must be replaced too. The same holds for the preview. */
  hasEarlierMarks?: boolean;
  hasEarlierPoster?: boolean;
  /** Time at which the marks on the server were saved. */
  marksAt?: string;
}
