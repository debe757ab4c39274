import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { UploadRun } from '../captureUploadRuns';
import type { RecordingVisibility } from '../service/recorderRecords';
import type { UploadSteps } from './UploadSteps';
import type { UploadCapture, UploadOptions } from './uploadCaptureAsync';

/** Under which addresses a recording can be opened, and by whom. */
export interface RecordingLink {
  url: string;
  visibility: RecordingVisibility;
  publicUrl?: string;
}

/** What the steps of one upload share. */
export interface UploadJob {
  capture: UploadCapture;
  options: UploadOptions;
  run: UploadRun;
  steps: UploadSteps;
  dispatch: AppDispatch;
  getState: () => RootState;
}

/** The recording on its way; the addresses are as the server last told them. */
export interface UploadTarget extends Partial<RecordingLink> {
  recordingId: number;
}
