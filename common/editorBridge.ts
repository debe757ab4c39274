import type {
  CaptureKind,
  CopyImageRequest,
  EditorPayload,
  SaveImageRequest,
  SaveVideoRequest,
  SendTarget,
  TrimVideoRequest,
} from './captureRecords';

export type EditorCommand =
  'save' | 'save-to-recorder' | 'send-to-chat' | 'copy' | 'clear-annotations' | 'undo' | 'redo';

/** Tells the app that the editor has saved a capture, and what to do with it next, for example upload it. */
export interface EditorSavedNotice {
  savedPath: string;
  kind: CaptureKind;
  uploadToRecorder: boolean;
  sendToChat?: true;
  sendTo?: SendTarget;
  durationMs?: number;
  /** The cloud recording that the saved file replaces. */
  replaceRecordingId?: number;
}

/** The host's API for the clips editor, as the global variable `clipsEditor`. */
export interface ClipsEditorBridge {
  getPayload(): Promise<EditorPayload | null>;
  copyImage(request: CopyImageRequest): Promise<{ written: boolean }>;
  saveImage(request: SaveImageRequest): Promise<{ savedPath: string; editable: boolean }>;
  saveVideo(request: SaveVideoRequest): Promise<{ savedPath: string }>;
  /**
   * When the host can't trim the recording, `savedPath` is empty, and `fallbackReason` contains the reason. The editor
   * must then re-encode the recording.
   */
  trimVideo(request: TrimVideoRequest): Promise<{ savedPath?: string | null; fallbackReason?: string }>;
  readVideoFile(request: { path: string }): Promise<Uint8Array>;
  /** Returns a URL from which the page can play or fetch a video of any size. */
  videoAddress(request: { path: string }): Promise<string>;
  onCommand(handler: (command: EditorCommand) => void): () => void;
  /**
   * Called before the window closes, if the edited image must be copied to the clipboard. The window closes when the
   * handler has settled, or after a few seconds at the latest.
   */
  onSyncClipboardRequest(handler: () => unknown): () => void;
  setDirty(dirty: boolean): void;
  /**
   * Saves unsaved edits to the disk. After a quit, a crash or a sign-out, the window reopens with them as `draft` in
   * its payload. The page should call this a moment after each change.
   */
  keepDraft(draft: unknown): void;
  notifySaved(notice?: EditorSavedNotice): void;
}

/** Global variable `appTheme` of the clips editor and the capture dialog. */
export interface AppThemeBridge {
  isDark(): Promise<boolean>;
  onChanged(handler: (dark: boolean) => void): () => void;
}
