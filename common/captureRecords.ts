/** Records that pass between the pages and the screen capture host. */

export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** An area that the person drew, relative to its display. */
export interface SelectedArea extends Area {
  displayId: string;
}

export type ImageFormat = 'png' | 'jpeg';
export type CaptureKind = 'image' | 'video';
export type PermissionStatus = 'granted' | 'not-determined' | 'denied' | 'restricted' | 'unknown';

export interface CapturedImage {
  /** A PNG picture. */
  dataUrl: string;
  width: number;
  height: number;
  /** ISO 8601. */
  capturedAt: string;
  /** Pixels per screen point, when known. */
  scaleFactor?: number;
  /** What was drawn on a reopened capture; then the picture is the one without it. */
  annotations?: unknown[];
  /** The picture as it was saved, since what was drawn on it can't be read. */
  hasUnreadableMarks?: true;
}

export interface ScreenSourceInfo {
  id: string;
  name: string;
  displayId: string;
  width?: number;
  height?: number;
  scaleFactor?: number;
  label?: string;
  primary?: boolean;
  position?: { x: number; y: number };
}

export interface WindowSourceInfo {
  id: string;
  name: string;
  appIconDataUrl: string | null;
  thumbnailDataUrl: string | null;
}

export interface SavedCapture {
  id: string;
  /** ISO 8601. */
  savedAt: string;
  savedPath: string;
  kind: CaptureKind;
  sizeBytes: number;
  /** Only on an image with an annotations file beside it. */
  editable?: true;
  thumbnailDataUrl?: string;
  /** Only while the uploaded file is unchanged. */
  cloud?: { recordingId: number; url: string; uploadedAt: string; marksAt?: string };
}

export interface SaveImageRequest {
  dataUrl: string;
  format: ImageFormat;
  filenameTemplate: string;
  /** The content of the annotations file, which keeps the capture editable. */
  annotations?: object;
  replacePath?: string;
  cloudSave?: boolean;
}

/** Carries the film's bytes, or the path of a file that is kept as it is: that one needs no way through a page. */
export interface SaveVideoRequest {
  buffer?: Uint8Array;
  sourcePath?: string;
  format: 'webm' | 'mp4';
  filenameTemplate: string;
  cloudSave?: boolean;
}

export interface TrimVideoRequest {
  sourcePath: string;
  filenameTemplate: string;
  /** The kept ranges, in seconds. */
  segments: { start: number; end: number }[];
  cloudSave?: boolean;
}

export interface CopyImageRequest {
  dataUrl: string;
  /** Leaves alone what the person has copied since. */
  onlyIfCaptureStillOnClipboard?: boolean;
}

/** The chat or thread that a capture was taken for. */
export interface SendTarget {
  roomId: number;
  parentMessageId?: number;
  roomName?: string;
  inThread?: boolean;
}

export interface ImageEditorRequest {
  image: CapturedImage;
  format: ImageFormat;
  filenameTemplate: string;
  title?: string;
  alreadySaved?: boolean;
  copyOnSave?: boolean;
  savedPath?: string;
  cloudRecordingId?: number;
  /** When the marks were saved that the library has of that recording. */
  marksAt?: string;
  retryUpload?: boolean;
  recorderEnabled?: boolean;
  sendTo?: SendTarget;
}

/** Carries the recording's bytes or the path of its file; a file that was staged for it counts as unsaved. */
export interface VideoEditorRequest {
  buffer?: Uint8Array;
  path?: string;
  filenameTemplate: string;
  name?: string;
  alreadySaved?: boolean;
  mode?: 'annotate' | 'trim';
  retryUpload?: boolean;
  mimeType?: string;
  durationMs?: number;
  recorderEnabled?: boolean;
  sendTo?: SendTarget;
}

interface EditorPayloadBase {
  filenameTemplate: string;
  /** What the page last gave to `keepDraft`, when its window opens again over unsaved work. */
  draft?: unknown;
  recorderEnabled?: true;
  sendTo?: SendTarget;
  retryUpload?: true;
}

export interface ImageEditorPayload extends EditorPayloadBase {
  kind: 'image';
  image: CapturedImage;
  format: ImageFormat;
  title?: string;
  /** The capture was put on the clipboard when it was taken. */
  copyOnSave?: true;
  savedPath?: string;
  cloudRecordingId?: number;
  marksAt?: string;
}

export interface VideoEditorPayload extends EditorPayloadBase {
  kind: 'video';
  path: string;
  name: string;
  mode: 'annotate' | 'trim';
  durationMs?: number;
}

/** What one editor window shows. */
export type EditorPayload = ImageEditorPayload | VideoEditorPayload;

export type Resolution = 'source' | '4k' | '1080p' | '720p';
export type FixedArea = '1024x768' | '1280x1024' | '1680x1050' | '1920x1080';
export type AreaSetting = 'fullscreen' | 'custom' | FixedArea;

/** What the person settles before a recording. */
export type VideoSettings = {
  /** The screen, the screen with the camera, or the camera alone. */
  videoMode: 'screen' | 'both' | 'camera';
  /** Empty for none, as the microphone's. */
  cameraId: string;
  microphoneId: string;
  resolution: Resolution;
  includeSystemAudio: boolean;
  areaChoice: AreaSetting;
  /** Only where there is a choice of displays. */
  displayId?: string;
};

export interface CaptureDialogRequest {
  kind: 'window-picker' | 'video-settings';
  requestId: string;
  /** For the settings alone, as all below. */
  videoSettings?: Partial<VideoSettings>;
  /** False when there is no screen to record. */
  screensAvailable?: boolean;
  displays?: { id: string; label: string }[];
  displayFieldLabel?: string;
}

export type CaptureDialogAnswer = { requestId: string } & (
  | { kind: 'cancel' }
  | { kind: 'window-picker'; windowId: string }
  | { kind: 'video-settings'; settings: Record<string, unknown> }
);

export interface RecordingBarRequest {
  mode: 'fullscreen' | 'custom' | 'window' | 'camera';
  captureRect?: Area;
  displayBounds?: Area;
}

export interface RecordingOverlayRequest {
  mode: 'fullscreen' | 'custom';
  displayId?: string;
  autoStart?: boolean;
}

export type RecordingCommand = 'stop' | 'pause' | 'resume' | 'restart' | 'discard';

export interface MicrophoneLevel {
  level: number;
  hasMic: boolean;
}

export interface CameraBubbleRequest {
  deviceId?: string;
  displayId?: string;
  region?: Area;
  variant?: 'bubble' | 'preview';
}

export interface ScrollStatus {
  phase: 'ready' | 'capturing' | 'finishing';
  text: string;
  detail?: string;
  /** Shows the text as a warning. */
  warning?: boolean;
}

export interface ScrollCaptureRequest {
  target: 'region' | 'window';
  sourceId?: string;
  /** Texts of the control bar. */
  labels: { title: string; start: string; stop: string; cancel: string };
  status: ScrollStatus;
  hideAppWindow?: boolean;
}

export type ScrollCommand = 'start' | 'stop' | 'cancel';

/** What a copied link gives access to; "with-image" is the image together with its link. */
export type ShareScope = 'company' | 'private' | 'public' | 'with-image';
/** "off": there is no recorder any more. The capture goes by its path then. */
export type UploadFailureReason = 'network' | 'format' | 'size' | 'server' | 'auth' | 'timeout' | 'off';

/** Where a quick save stands; `early` means that the link was copied before the upload had ended. */
export type QuickSaveNotice = { id: string } & (
  | { phase: 'begin'; kind: CaptureKind }
  | { phase: 'link-copied'; kind: CaptureKind; link: ShareScope }
  | { phase: 'copied'; kind: CaptureKind; link: ShareScope; early?: true }
  | { phase: 'failed'; kind: CaptureKind; reason: UploadFailureReason; early?: true }
  | { phase: 'cancelled'; early?: true }
);

export interface UploadToastView {
  title: string;
  body: string;
  /** From 0 to 1; null for a running bar without a percentage; absent for no bar. */
  progress?: number | null;
  tone: 'progress' | 'success' | 'error';
}
