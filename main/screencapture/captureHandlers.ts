import { installCameraBubbleHandlers } from './camera/cameraBubble';
import { installCaptureClipboardHandlers, onCopyLinkSaved } from './captureClipboard';
import { captureMainWindow } from './captureHost';
import { installDiagnosticsHandlers } from './diagnostics/installDiagnosticsHandlers';
import { installCaptureDialogHandlers } from './dialog/captureDialogHandlers';
import { installEditorHandlers } from './editor/installEditorHandlers';
import { installAppWindowHandlers } from './focus/appWindowHandlers';
import { installPermissionHandlers } from './permissions';
import { installRecordingBarHandlers } from './recording/recordingBarHandlers';
import { installRecordingOverlayHandlers } from './recording/recordingOverlayHandlers';
import { installCaptureFileHandlers } from './saving/captureFileHandlers';
import { installSavingHandlers } from './saving/installSavingHandlers';
import { installCaptureWriteHandlers } from './saving/writeCaptureFiles';
import { installScrollHandlers } from './scrolling/scrollHandlers';
import { installAreaHandlers } from './selection/areaHandlers';
import { installStillHandlers } from './stills/stillHandlers';
import { installTrimHandlers } from './trimming/installTrimHandlers';
import { forwardSendToChatRequest, forwardUploadRequest } from './uploads/forwardRequests';
import { installRecorderHandlers } from './uploads/installRecorderHandlers';

/** Each function installs the IPC handlers of one feature. */
export const captureHandlers: readonly (() => void)[] = [
  () =>
    installEditorHandlers({
      getMainWindow: captureMainWindow,
      onUploadRequested: forwardUploadRequest,
      onSendToChatRequested: forwardSendToChatRequest,
      onCopyLinkSaved,
    }),
  () => installRecorderHandlers(captureMainWindow),
  installPermissionHandlers,
  installDiagnosticsHandlers,
  installStillHandlers,
  installAreaHandlers,
  installScrollHandlers,
  installSavingHandlers,
  installTrimHandlers,
  installCaptureFileHandlers,
  installCaptureWriteHandlers,
  installCaptureClipboardHandlers,
  installAppWindowHandlers,
  installCaptureDialogHandlers,
  installCameraBubbleHandlers,
  installRecordingOverlayHandlers,
  installRecordingBarHandlers,
];
