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
  /** Of who began it: what goes on when it is stopped must not go on in the name of who signs in next. */
  ownToken: () => string;
}

/** The recording on its way; the addresses are as the server last told them. */
export interface UploadTarget extends Partial<RecordingLink> {
  recordingId: number;
  /** What an earlier upload has left there: it must not outlast the picture. */
  hasEarlierMarks?: boolean;
  hasEarlierPoster?: boolean;
  /** When the marks were saved that the server has now. */
  marksAt?: string;
}
