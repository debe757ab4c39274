import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { CaptureKind, SendTarget } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';
import { sendToRenderer } from '../../startup/hostState';
import { captureMainWindow } from '../captureHost';
import { raiseWindow } from '../windows/raiseWindow';

interface SavedInEditor {
  savedPath: string;
  kind: CaptureKind;
  uploadToRecorder: boolean;
}

export interface UploadRequest extends SavedInEditor {
  durationMs?: number;
  replaceRecordingId?: number;
  /** The chat to which the recording is sent. If the upload fails, the editor reopens with the same chat. */
  sendTo?: SendTarget;
}

export interface SendToChatRequest extends SavedInEditor {
  sendToChat: true;
  sendTo?: SendTarget;
}

/** Passes an editor's upload request to the main window, which talks to the recorder service. */
export function forwardUploadRequest(request: UploadRequest): void {
  const { savedPath, kind, durationMs, replaceRecordingId, sendTo } = request;
  const main = captureMainWindow();
  if (!main) {
    hostLog.warn('[recorder] upload requested but no main window to receive it');
    return;
  }
  const details = {
    ...(durationMs && { durationMs }),
    ...(replaceRecordingId && { replaceRecordingId }),
    ...(sendTo && { sendTo }),
  };
  try {
    sendToRenderer(channels.recorderUploadRequested, { savedPath, kind, ...details });
  } catch (error) {
    hostLog.error('[recorder] upload request forward failed', error);
  }
}

/**
 * Tells the main window that the user wants to send a capture from an editor to a chat. Shows the main window, where
 * the user selects the chat if `sendTo` isn't set.
 */
export function forwardSendToChatRequest({ savedPath, kind, sendTo }: SendToChatRequest): void {
  const main = captureMainWindow();
  if (!main) {
    hostLog.warn('[recorder] send to chat requested but no main window to receive it');
    return;
  }
  raiseWindow(main);
  try {
    sendToRenderer(channels.recorderSendToChatRequested, { savedPath, kind, ...(sendTo && { sendTo }) });
  } catch (error) {
    hostLog.error('[recorder] send to chat request forward failed', error);
  }
}
