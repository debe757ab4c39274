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

/** What the editor did with a capture, and what the application shall do with it next. */
export interface EditorSavedNotice {
  savedPath: string;
  kind: CaptureKind;
  uploadToRecorder: boolean;
  sendToChat?: true;
  sendTo?: SendTarget;
  durationMs?: number;
  /** The cloud recording that the saved file takes the place of. */
  replaceRecordingId?: number;
}

/** The clips editor's page sees it as the global `clipsEditor`. */
export interface ClipsEditorBridge {
  getPayload(): Promise<EditorPayload | null>;
  copyImage(request: CopyImageRequest): Promise<{ written: boolean }>;
  saveImage(request: SaveImageRequest): Promise<{ savedPath: string; editable: boolean }>;
  saveVideo(request: SaveVideoRequest): Promise<{ savedPath: string }>;
  /** Without a path when the quick way was declined; `fallbackReason` then tells why. */
  trimVideo(request: TrimVideoRequest): Promise<{ savedPath?: string | null; fallbackReason?: string }>;
  readVideoFile(request: { path: string }): Promise<Uint8Array>;
  /** Where the page can play and fetch a film, however large it is. */
  videoAddress(request: { path: string }): Promise<string>;
  onCommand(handler: (command: EditorCommand) => void): () => void;
  /** The host closes the window once the handler has ended, well or not. */
  onSyncClipboardRequest(handler: () => unknown): () => void;
  setDirty(dirty: boolean): void;
  /**
   * Keeps unsaved edits on the disk, in a form of the page's own: after a quit, a crash or a sign-out the window opens again
   * and finds them in its payload. For the page to call a moment after each change.
   */
  keepDraft(draft: unknown): void;
  notifySaved(notice?: EditorSavedNotice): void;
}

/** The clips editor and the capture dialog see it as the global `appTheme`. */
export interface AppThemeBridge {
  isDark(): Promise<boolean>;
  onChanged(handler: (dark: boolean) => void): () => void;
}
