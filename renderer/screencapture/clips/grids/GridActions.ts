import type { RecorderActions } from '../../../recorder/library/RecorderActions';
import type { Recording } from '../../../recorder/service/recorderRecords';
import type { UploadCapture } from '../../../recorder/upload/uploadCaptureAsync';
import type { LocalCapture } from '../localCaptures';

/**
 * Called by the buttons of the cards. The functions must stay the same between renders, because all cards would
 * otherwise be redrawn.
 */
export interface GridActions {
  openLocalImage: (capture: LocalCapture) => void;
  openLocalVideo: (capture: LocalCapture, mode?: 'annotate' | 'trim') => void;
  openCloudImage: (recording: Recording) => void;
  revealCapture: (path: string) => void;
  copyCapturePath: (path: string) => void;
  upload: (capture: UploadCapture) => void;
  cancelUpload: (captureId: string) => void;
  dismiss: (captureId: string) => void;
}

export interface GridRights {
  recorderEnabled: boolean;
  uploadAllowed: boolean;
  sendToChatAllowed: boolean;
  handoffs: readonly string[];
}

export interface CloudActions extends GridActions {
  recorder: RecorderActions;
}
