/** Data types that pages and the host exchange for screen capture. */

export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** An area that the user selected, relative to its display. */
export interface SelectedArea extends Area {
  displayId: string;
}

export type ImageFormat = 'png' | 'jpeg';
export type CaptureKind = 'image' | 'video';
export type PermissionStatus = 'granted' | 'not-determined' | 'denied' | 'restricted' | 'unknown';

export interface CapturedImage {
  /** In PNG format, or in JPEG format when the image was read from a JPEG file. */
  dataUrl: string;
  width: number;
  height: number;
  /** ISO 8601. */
  capturedAt: string;
  /** Image pixels per logical screen pixel, for example 2. Missing when unknown. */
  scaleFactor?: number;
  /**
   * The annotations of a reopened capture, if they can still be edited. The image in `dataUrl` then doesn't contain
   * them.
   */
  annotations?: unknown[];
  /**
   * Set when the annotations of a reopened capture can't be read. They are then part of the image, and can't be edited.
   */
  hasUnreadableAnnotations?: true;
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
  /** Set for an image with an annotations file. */
  editable?: true;
  thumbnailDataUrl?: string;
  /**
   * The uploaded copy in the company's library. Missing when the file was never uploaded, or has changed since its
   * upload.
   */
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

/**
 * `buffer` contains the video. For a file that is saved unchanged, `sourcePath` is enough, so that the page needn't
 * load the video.
 */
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
  /** Ranges of the video to keep, in seconds. */
  segments: { start: number; end: number }[];
  cloudSave?: boolean;
}

export interface CopyImageRequest {
  dataUrl: string;
  /**
   * When true, the clipboard is changed only if it still contains the capture, because the user may have copied
   * something else since.
   */
  onlyIfCaptureStillOnClipboard?: boolean;
}

/** The chat or thread for which a capture was taken. */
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
  /**
   * Time at which the capture's annotations in the company's library were saved. Used to detect changes by other
   * devices.
   */
  marksAt?: string;
  retryUpload?: boolean;
  recorderEnabled?: boolean;
  sendTo?: SendTarget;
}

/**
 * Contains either the recording's bytes or the path of its file. If the file has a name from `stagedVideoName`, the
 * recording is new and not saved as a capture yet.
 */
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
  /** The last draft from `keepDraft`, when the window reopens with unsaved edits. */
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
  /**
   * Set when the user wants captures to be copied to the clipboard. Saving then also copies the edited image, except
   * with the command Copy link.
   */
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

export type EditorPayload = ImageEditorPayload | VideoEditorPayload;

export type Resolution = 'source' | '4k' | '1080p' | '720p';
export type FixedArea = '1024x768' | '1280x1024' | '1680x1050' | '1920x1080';
export type AreaSetting = 'fullscreen' | 'custom' | FixedArea;

/** Chosen by the user before a recording. */
export type VideoSettings = {
  /** Record the screen, the screen with the camera, or only the camera. */
  videoMode: 'screen' | 'both' | 'camera';
  /**
   * `microphoneId` is empty when the user records without a microphone. `cameraId` can be set even if `videoMode` is
   * "screen", because the last chosen camera is remembered.
   */
  cameraId: string;
  microphoneId: string;
  resolution: Resolution;
  includeSystemAudio: boolean;
  areaChoice: AreaSetting;
  /** In the dialog's result, set only when the user had to choose one of several displays. */
  displayId?: string;
};

export interface CaptureDialogRequest {
  kind: 'window-picker' | 'video-settings';
  requestId: string;
  /** Only the dialog `video-settings` uses this field and the fields below. */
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
  warning?: boolean;
}

export interface ScrollCaptureRequest {
  target: 'region' | 'window';
  sourceId?: string;
  /** Texts of the bar with which the user controls a scrolling capture. */
  labels: { title: string; start: string; stop: string; cancel: string };
  status: ScrollStatus;
  hideAppWindow?: boolean;
}

export type ScrollCommand = 'start' | 'stop' | 'cancel';

/** Who can open a copied link. "with-image" means that the image was copied together with its link. */
export type ShareScope = 'company' | 'private' | 'public' | 'with-image';
/** "off" means that the recorder isn't enabled for this user. */
export type UploadFailureReason = 'network' | 'format' | 'size' | 'server' | 'auth' | 'timeout' | 'off';

/**
 * Progress of a capture that is saved to the cloud, so that its link can be copied. `early` means that the link was
 * copied before the upload had finished.
 */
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
  /** From 0 to 1. Null shows a bar without a percentage, undefined shows no bar. */
  progress?: number | null;
  tone: 'progress' | 'success' | 'error';
}
