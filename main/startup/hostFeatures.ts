/**
 * The one place where the host's core reaches its larger features: screen capture, meeting assistant, quick notes,
 * note windows and drive. A name below runs nothing until its feature is there; the feature then takes its place with an
 * `export … from`, and no caller changes.
 */
import type { BrowserWindow } from 'electron';
import type { EditorPayload } from '../../common/captureRecords';
import type { ShortcutDefinition } from '../../common/shortcutDefinitions';

export { clipboardHasFiles, clipboardHasText } from '../clipboard/clipboardService';
export { installClipboardHandlers } from '../clipboard/installClipboardHandlers';
export { downloadToFile } from '../drive/downloads/downloadToFile';
export { redactForLog } from '../drive/redactForLog';
export { safeFileName } from '../drive/safeFileName';
export { createNoteDeepLinkDelivery, type NoteLinkDelivery } from '../noteWindows/createNoteDeepLinkDelivery';
export { installNoteWindows, type NoteWindows } from '../noteWindows/installNoteWindows';
export { parseNoteDeepLink } from '../noteWindows/parseNoteDeepLink';
export { type QuickNoteHooks, QuickNoteWindowManager } from '../quickNote/quickNoteWindow';
export { getFocusedSession, hasUnsavedWork } from '../screencapture/editor/editorWindows';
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

type GetMainWindow = () => BrowserWindow | null;
type Unsubscribe = () => void;
const nothingToUnsubscribe: Unsubscribe = () => {};

/** A feature that is there names its shortcuts here: keys that are held for nothing would be missing in other programs. */
export const shortcutCategories: readonly ShortcutDefinition['category'][] = ['clips', 'recording', 'notepad'];

// Drive
export function installDriveIpcHandlers(_getMainWindow: GetMainWindow): void {}
/** Whether a transfer runs or waits. */
export function isDriveBusy(): boolean {
  return false;
}

// Meeting assistant
export interface ZozuriHooks {
  onCaptureStateChange(active: boolean): void;
  onRecordingChange(recording: boolean): void;
}

export type ZozuriCaptureCommand = 'pause' | 'resume' | 'finish' | 'keep-recording';

export function installZozuriHandlers(_getMainWindow: GetMainWindow, _hooks: ZozuriHooks): void {}
export function isZozuriCaptureActive(): boolean {
  return false;
}
export function notifyZozuriSystemSuspend(): void {}
export function notifyZozuriSystemResume(): void {}
export function getZozuriCaptureSurface(): unknown {
  return null;
}
export function onZozuriCaptureSurfaceChange(_listener: (surface: unknown) => void): Unsubscribe {
  return nothingToUnsubscribe;
}
export function getZozuriCaptureState(): unknown {
  return null;
}
export function observeZozuriCapture(_listener: (change: unknown) => void): Unsubscribe {
  return nothingToUnsubscribe;
}
export function zozuriCaptureCommand(_command: ZozuriCaptureCommand): void {}
export function focusZozuriCaptureNote(): void {}
export function retryZozuriTranscription(): void {}
export function openZozuriCaptureFix(_source: string): void {}
export function getZozuriPopupTheme(): unknown {
  return null;
}
export function onZozuriPopupThemeChange(_listener: (theme: unknown) => void): Unsubscribe {
  return nothingToUnsubscribe;
}

export interface CaptureBarHooks {
  getMainWindow: GetMainWindow;
  showMainWindow: (source?: string) => void;
  translate: (key: string) => string;
  language: () => string;
  /** Where the bar keeps its place between runs. */
  stateFile: string;
  getSurface: typeof getZozuriCaptureSurface;
  onSurfaceChange: typeof onZozuriCaptureSurfaceChange;
  getState: typeof getZozuriCaptureState;
  observeCapture: typeof observeZozuriCapture;
  control: typeof zozuriCaptureCommand;
  focusNote: typeof focusZozuriCaptureNote;
  retryTranscription: typeof retryZozuriTranscription;
  openFix: typeof openZozuriCaptureFix;
  getTheme: typeof getZozuriPopupTheme;
  onThemeChange: typeof onZozuriPopupThemeChange;
  copyText: (text: string) => void;
}

export class CaptureBarManager {
  constructor(readonly hooks: CaptureBarHooks) {}
  install(): void {}
  owns(_win: BrowserWindow): boolean {
    return false;
  }
}

export function installDictationHandlers(_getMainWindow: GetMainWindow): void {}

// Screen capture
export type RecordingCommand = 'pause' | 'resume' | 'stop';

/** An annotation editor window that has the focus. */
export interface FocusedEditor {
  window: BrowserWindow;
  payload: Pick<EditorPayload, 'kind' | 'recorderEnabled'>;
}
