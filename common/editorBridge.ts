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
   * `savedPath` is missing when the host can't trim this recording, so that the editor must do it. `fallbackReason`
   * says why.
   */
  trimVideo(request: TrimVideoRequest): Promise<{ savedPath?: string | null; fallbackReason?: string }>;
  readVideoFile(request: { path: string }): Promise<Uint8Array>;
  /** Returns a URL from which the page can play or fetch a video of any size. */
  videoAddress(request: { path: string }): Promise<string>;
  onCommand(handler: (command: EditorCommand) => void): () => void;
  /**
   * Called when the window is about to close, so that the page can update the clipboard first. The window closes when
   * the handler has settled, even after an error, and after a few seconds at the latest.
   */
  onSyncClipboardRequest(handler: () => unknown): () => void;
  setDirty(dirty: boolean): void;
  /**
   * Saves unsaved edits to the disk, in the page's own format. After a quit, a crash or a sign-out, the window reopens
   * with them in its payload. The page should call this a moment after each change.
   */
  keepDraft(draft: unknown): void;
  notifySaved(notice?: EditorSavedNotice): void;
}

/** Global variable `appTheme` of the clips editor and the capture dialog. */
export interface AppThemeBridge {
  isDark(): Promise<boolean>;
  onChanged(handler: (dark: boolean) => void): () => void;
}
