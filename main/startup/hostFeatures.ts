/**
 * Most of the host uses the larger features, such as screen capture, meeting assistant, quick notes, note windows and
 * drive, only through this file.
 */
import type { BrowserWindow } from 'electron';
import type { EditorPayload } from '../../common/captureRecords';

export { CaptureBarManager } from '../captureBar/captureBarWindow';
export { clipboardHasFiles, clipboardHasText } from '../clipboard/clipboardService';
export { installClipboardHandlers } from '../clipboard/installClipboardHandlers';
export { installDictationHandlers } from '../dictation/dictationSession';
export { isDriveBusy } from '../drive/driveBinding';
export { installDriveIpcHandlers } from '../drive/installDriveIpcHandlers';
export { createNoteDeepLinkDelivery, type NoteLinkDelivery } from '../noteWindows/createNoteDeepLinkDelivery';
export { installNoteWindows, type NoteWindows } from '../noteWindows/installNoteWindows';
export { parseNoteDeepLink } from '../noteWindows/parseNoteDeepLink';
export { QuickNoteWindowManager } from '../quickNote/quickNoteWindow';
export { getFocusedSession, hasUnsavedWork, reopenAfterQuit } from '../screencapture/editor/editorWindows';
export { isCaptureHandoffActive } from '../screencapture/focus/captureFocus';
export { installScreencaptureHandlers } from '../screencapture/installScreencaptureHandlers';
export { filesFromArguments, flushQueuedFiles, openFilesWhenReady } from '../screencapture/openedFiles';
export {
  dispatchRecordingCommand,
  isScreenRecordingActive,
  setScreenRecordingStateListener,
} from '../screencapture/recording/recordingTransport';
export { isUploadToastWindow } from '../screencapture/uploads/createUploadToast';
export { installAudioCaptureHandlers } from '../zozuri/installAudioCaptureHandlers';
export { isZozuriToastWindow } from '../zozuri/toastSupport';
export {
  focusZozuriCaptureNote,
  getZozuriCaptureState,
  getZozuriCaptureSurface,
  getZozuriPopupTheme,
  installZozuriHandlers,
  isZozuriCaptureActive,
  isZozuriFinishingTranscript,
  notifyZozuriSystemResume,
  notifyZozuriSystemSuspend,
  observeZozuriCapture,
  onZozuriCaptureSurfaceChange,
  onZozuriPopupThemeChange,
  openZozuriCaptureFix,
  retryZozuriTranscription,
  zozuriCaptureCommand,
} from '../zozuri/zozuriService';

/**
 * The commands don't include one that starts a recording. The union exists only at compile time,
 * so a string from elsewhere, such as a message from a page, must be checked before it is treated
 * as a command.
 */
export type RecordingCommand = 'pause' | 'resume' | 'stop';

/**
 * Both fields are required. Code that finds no focused editor must therefore return another value,
 * such as null, and not a half-filled object.
 */
export interface FocusedEditor {
  /**
   * This is a reference and doesn't keep the window open. Code that stores it must check
   * `isDestroyed()` before it uses the window later.
   */
  window: BrowserWindow;
  /**
   * `Pick` ties both fields to `EditorPayload`: if their types change there, they change here too,
   * and if one is removed there, this line no longer compiles. An object with the whole payload
   * also fits.
   */
  payload: Pick<EditorPayload, 'kind' | 'recorderEnabled'>;
}
