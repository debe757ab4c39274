/*
 * Describes the two APIs through which the main page reaches the host, for screen capture and for
 * the meeting assistant, and supplies a fallback object for each. Calls go from the page to the
 * host and usually return a promise, while the `on…` members carry values the other way and return
 * a function that ends the subscription. Each fallback object has its interface as its type, so a
 * member added to an interface doesn't compile until it has a fallback too. The fallbacks keep no
 * state and don't throw or reject, so callers must look at the returned value to notice a failure.
 */
import type * as capture from './captureRecords';
import type * as meeting from './zozuri/zozuriRecords';

type Unsubscribe = () => void;
/**
 * Without a type argument the event is a bare signal, as in `onLibraryChanged`. With one, as in
 * `Listen<capture.ScrollCommand>`, the handler receives a value such as 'stop'.
 */
type Listen<Value = void> = (handler: (value: Value) => void) => Unsubscribe;
type Saved = { savedPath: string };

/** Screen capture for the main page. Requests return null when the user cancels. */
export interface ScreencaptureNamespace {
  listScreens(): Promise<capture.ScreenSourceInfo[]>;
  /**
   * The fallback also returns null, so null alone doesn't tell a cancelled capture from a host
   * that can't be reached.
   */
  captureScreen(request: { sourceId: string; hideAppWindow?: boolean }): Promise<capture.CapturedImage | null>;
  listWindows(): Promise<capture.WindowSourceInfo[]>;
  captureWindow(request: { sourceId: string }): Promise<capture.CapturedImage | null>;
  captureArea(request: { sourceId: string; selection: capture.Area }): Promise<capture.CapturedImage | null>;
  captureAreaInteractive(request?: {
    sourceId?: string;
    hideAppWindow?: boolean;
    useNativeCapture?: boolean;
  }): Promise<capture.CapturedImage | null>;
  /**
   * Returns only the area, not an image. The area names its display by `displayId`, while the
   * request uses a `sourceId`. `ScreenSourceInfo` contains both and can connect them.
   */
  selectArea(request: {
    sourceId: string;
    fixedWidth?: number;
    fixedHeight?: number;
  }): Promise<capture.SelectedArea | null>;

  /**
   * The fallback returns undefined, not `{ written: false }`. Read the result with `?.written`.
   */
  copyImageToClipboard(request: capture.CopyImageRequest): Promise<{ written: boolean } | undefined>;
  saveImageToDefaultPath(request: capture.SaveImageRequest): Promise<(Saved & { editable: boolean }) | null>;
  saveVideoToDefaultPath(request: capture.SaveVideoRequest): Promise<Saved | null>;
  listSavedCaptures(): Promise<capture.SavedCapture[]>;
  readVideoFile(request: { path: string }): Promise<Uint8Array | null>;
  /** Returns a URL from which the page can play or fetch a video of any size. */
  videoAddress(request: { path: string }): Promise<string | null>;
  readImageFile(request: { path: string }): Promise<capture.CapturedImage | null>;
  readClipboardImage(): Promise<capture.CapturedImage | null>;
  writeVideoFile(request: { buffer: Uint8Array; path: string }): Promise<Saved | null>;
  writeImageFile(request: { path: string; dataUrl: string; format: capture.ImageFormat }): Promise<Saved | null>;
  saveVideoThumbnail(request: { videoPath: string; dataUrl: string }): Promise<{ thumbnailPath: string } | null>;
  /**
   * Unlike the other save requests, this one always returns an object. Check `savedPath` for null,
   * not the result itself.
   */
  saveVideoWithDialog(request: { buffer: Uint8Array; defaultFilename?: string }): Promise<{ savedPath: string | null }>;

  listAudioDevices(): Promise<unknown[]>;
  getScreenCapturePermissionStatus(): Promise<capture.PermissionStatus>;
  /**
   * The object is truthy even when access is refused, so check `granted`. The requests for the
   * microphone and the camera return a plain boolean instead.
   */
  requestScreenCaptureAccess(): Promise<{ granted: boolean }>;
  openScreenCaptureSettings(): Promise<void>;
  getMicrophonePermissionStatus(): Promise<capture.PermissionStatus>;
  requestMicrophoneAccess(): Promise<boolean>;
  openMicrophonePrivacySettings(): Promise<void>;
  getCameraPermissionStatus(): Promise<capture.PermissionStatus>;
  requestCameraAccess(): Promise<boolean>;
  openCameraPrivacySettings(): Promise<void>;
  getCaptureLaunchDiagnostics(): Promise<Record<string, unknown> | null>;
  getDevRuntimeDiagnostics(): Promise<Record<string, unknown> | null>;

  sendAppToBackground(): Promise<void>;
  restoreAppWindow(): Promise<void>;
  relaunchApp(): Promise<void>;

  showCaptureFrame(): Promise<void>;
  hideCaptureFrame(): Promise<void>;
  showRecordingBar(request: capture.RecordingBarRequest): Promise<void>;
  hideRecordingBar(): Promise<void>;
  showCameraBubble(request?: capture.CameraBubbleRequest): Promise<void>;
  hideCameraBubble(): Promise<void>;
  showRecordingOverlay(request: capture.RecordingOverlayRequest): Promise<{ started: boolean }>;
  sendRecordingBarMicLevel(level: capture.MicrophoneLevel): void;

  /**
   * The value has no known type, so the handler must check it before use.
   */
  onAppMenuAction: Listen<unknown>;
  onRecordingBarPauseCommand: Listen;
  onRecordingBarResumeCommand: Listen;
  onRecordingBarStopCommand: Listen;
  onRecordingBarCancelConfirmedCommand: Listen;
  /**
   * One event carries all five overlay commands, whereas the recording bar has a separate event
   * for each of its commands.
   */
  onRecordingOverlayCommand: Listen<capture.RecordingCommand>;

  /**
   * The request contains the first status, `sendScrollCaptureStatus` sends later ones, and the
   * user's commands come back through `onScrollCaptureCommand`. Null and `{ area: null }` are
   * different results: null is also the fallback's answer, so check the outer value before reading
   * `area`.
   */
  beginScrollCapture(request: capture.ScrollCaptureRequest): Promise<{ area: capture.SelectedArea | null } | null>;
  sendScrollCaptureStatus(status: capture.ScrollStatus): void;
  endScrollCapture(request?: { finished?: boolean }): Promise<void>;
  onScrollCaptureCommand: Listen<capture.ScrollCommand>;

  /**
   * The promise doesn't contain the user's answer. That arrives through `onCaptureDialogResolved`
   * with the same `requestId`, so subscribe before opening the dialog and compare the ids. With
   * the fallbacks no answer ever arrives.
   */
  openCaptureDialog(request: capture.CaptureDialogRequest): Promise<void>;
  onCaptureDialogResolved: Listen<capture.CaptureDialogAnswer>;
  openImageEditor(request: capture.ImageEditorRequest): Promise<void>;
  /**
   * Returns the path of a recording that the page sends to the host as a download called `name`. Waits until the
   * download is complete. With `isLeft`, returns a recording that the host already has from an earlier run of the app,
   * or null if there is none.
   */
  stagedVideo(request: { name: string; isLeft?: true }): Promise<{ path: string } | null>;
  openVideoEditor(request: capture.VideoEditorRequest): Promise<void>;
  /**
   * Carries no details, so the page has to call `listSavedCaptures` again to see what changed.
   */
  onLibraryChanged: Listen;
}

/**
 * `error` can be missing even when `ok` is false, as in the result of `notOk`.
 */
type Outcome = { ok: boolean; error?: string };

/** The meeting assistant's API for the main page. */
export interface ZozuriNamespace {
  start(options?: {
    branding?: Record<string, unknown>;
    localSaveEnabled?: boolean;
    autoStopEnabled?: boolean;
  }): Promise<Outcome & { alreadyRunning?: boolean; degraded?: boolean; reason?: string }>;
  /** Returns the meetings that were not finished yet. This can take seconds, because the host still transcribes them. */
  stop(): Promise<{ ok: boolean; meetings?: meeting.SubmittedMeeting[] }>;
  getCallState(): Promise<Record<string, unknown> | null>;
  getCaptureState(): Promise<meeting.CaptureState | null>;
  retryTranscription(): Promise<Outcome>;
  getCaptureReadiness(): Promise<meeting.CaptureReadiness | null>;
  /**
   * Returns a status, not a boolean like the method of the same name in `ScreencaptureNamespace`.
   * The fallback's 'unknown' is truthy, so compare the text.
   */
  requestMicrophoneAccess(): Promise<meeting.MediaStatus>;
  ensureModel(): Promise<Outcome & { state?: string; path?: string }>;

  /**
   * The methods from here to `openCaptureSettings` return nothing, so a call doesn't tell the page
   * whether the host acted on it.
   */
  notifyUserLoggedIn(): void;
  notifyUserLoggedOut(): void;
  startCapture(): void;
  pauseCapture(): void;
  resumeCapture(): void;
  finishCapture(): void;
  answerCaptureQuestion(stop: boolean): void;
  dismissSecondCall(): void;
  endCaptureSession(): void;
  promptForMeeting(details?: { suppressDetectionMs?: number }): void;
  /**
   * Answers an `onCaptureAddLine` event. `id` must be the one from that event, so that the reply
   * can be matched to its line.
   */
  replyCaptureAddLine(reply: { id: string; ok: boolean }): void;
  /**
   * Tells the host whether the user sees the note of the recorded meeting, in which the app can ask whether the meeting
   * is over. If the note isn't visible, a floating bar asks this.
   */
  tellNoteShown(isShown: boolean): void;
  openCaptureSettings(kind: string): void;

  onCaptureState: Listen<meeting.CaptureState>;
  onCaptureLevels: Listen<meeting.CaptureLevels>;
  onCaptureSurface: Listen<meeting.CaptureSurface>;
  /**
   * The value can be null, so check it before reading `kind`.
   */
  onCaptureHint: Listen<{ kind: string } | null>;
  onCaptureFocus: Listen;
  onCaptureEngine: Listen<meeting.EngineNotice>;
  onCaptureAddLine: Listen<{ id: string; text: string }>;
  onModelStatus: Listen<meeting.ModelStatus>;
  onModelProgress: Listen<meeting.ModelProgress>;
  onCallSignalUpdate: Listen<meeting.DetectionUpdate>;
  onTranscript: Listen<meeting.TranscriptEvent>;
  onCaptureStart: Listen;
  onCaptureStop: Listen;
  onHealth: Listen<meeting.AgentHealth>;
  /**
   * Delivers the same type of record as `meetings` in the result of `stop`, so the page can
   * receive meetings in both ways.
   */
  onSubmitMeeting: Listen<meeting.SubmittedMeeting>;
  onToastDismissed: Listen;
}

/**
 * Used for methods without a result, and also as the unsubscribe function that `noSubscription`
 * returns.
 */
const nothing = () => {};
/**
 * Resolves at once, so the caller can't tell from the result that nothing happened.
 */
const done = async () => {};
const none = async () => null;
/**
 * Creates a new array for each call, so a caller that changes its list doesn't affect another.
 */
const emptyList = async () => [];
const refused = async () => false;
/**
 * Without `as const` the result would widen to `string`, which doesn't fit `PermissionStatus`.
 */
const unknownStatus = async () => 'unknown' as const;
/**
 * Ignores the handler but still returns a function, so cleanup code can call the result without a
 * check. It isn't async, because a promise couldn't be called.
 */
const noSubscription = () => nothing;

/** What each function returns when the host can't be reached. The bridge and the page use the same values. */
export const screencaptureFallbacks: ScreencaptureNamespace = {
  listScreens: emptyList,
  captureScreen: none,
  listWindows: emptyList,
  captureWindow: none,
  captureArea: none,
  captureAreaInteractive: none,
  selectArea: none,

  // `none` doesn't fit here, because the declared result allows undefined but not null.
  copyImageToClipboard: async () => undefined,
  saveImageToDefaultPath: none,
  saveVideoToDefaultPath: none,
  listSavedCaptures: emptyList,
  readVideoFile: none,
  videoAddress: none,
  readImageFile: none,
  readClipboardImage: none,
  writeVideoFile: none,
  writeImageFile: none,
  saveVideoThumbnail: none,
  saveVideoWithDialog: async () => ({ savedPath: null }),

  listAudioDevices: emptyList,
  getScreenCapturePermissionStatus: unknownStatus,
  requestScreenCaptureAccess: async () => ({ granted: false }),
  openScreenCaptureSettings: done,
  getMicrophonePermissionStatus: unknownStatus,
  requestMicrophoneAccess: refused,
  openMicrophonePrivacySettings: done,
  getCameraPermissionStatus: unknownStatus,
  requestCameraAccess: refused,
  openCameraPrivacySettings: done,
  getCaptureLaunchDiagnostics: none,
  getDevRuntimeDiagnostics: none,

  sendAppToBackground: done,
  restoreAppWindow: done,
  relaunchApp: done,

  showCaptureFrame: done,
  hideCaptureFrame: done,
  showRecordingBar: done,
  hideRecordingBar: done,
  showCameraBubble: done,
  hideCameraBubble: done,
  showRecordingOverlay: async () => ({ started: false }),
  sendRecordingBarMicLevel: nothing,

  onAppMenuAction: noSubscription,
  onRecordingBarPauseCommand: noSubscription,
  onRecordingBarResumeCommand: noSubscription,
  onRecordingBarStopCommand: noSubscription,
  onRecordingBarCancelConfirmedCommand: noSubscription,
  onRecordingOverlayCommand: noSubscription,

  beginScrollCapture: none,
  sendScrollCaptureStatus: nothing,
  endScrollCapture: done,
  onScrollCaptureCommand: noSubscription,

  openCaptureDialog: done,
  onCaptureDialogResolved: noSubscription,
  openImageEditor: done,
  stagedVideo: none,
  openVideoEditor: done,
  onLibraryChanged: noSubscription,
};

/**
 * Contains neither `error` nor `meetings`, so after `stop` a caller must accept a missing list,
 * for example with `meetings ?? []`.
 */
const notOk = async () => ({ ok: false });
/**
 * The error text lets callers of `retryTranscription` and `ensureModel` tell an unreachable host
 * from other failures.
 */
const unavailable = async () => ({ ok: false, error: 'bridge-unavailable' });

/**
 * With these functions `start` returns `{ ok: false }` and no event follows. Check `ok` before
 * waiting for an event such as `onCaptureStart`, or the wait doesn't end.
 */
export const zozuriFallbacks: ZozuriNamespace = {
  start: notOk,
  stop: notOk,
  getCallState: none,
  getCaptureState: none,
  retryTranscription: unavailable,
  getCaptureReadiness: none,
  requestMicrophoneAccess: unknownStatus,
  ensureModel: unavailable,

  notifyUserLoggedIn: nothing,
  notifyUserLoggedOut: nothing,
  startCapture: nothing,
  pauseCapture: nothing,
  resumeCapture: nothing,
  finishCapture: nothing,
  answerCaptureQuestion: nothing,
  dismissSecondCall: nothing,
  endCaptureSession: nothing,
  promptForMeeting: nothing,
  replyCaptureAddLine: nothing,
  tellNoteShown: nothing,
  openCaptureSettings: nothing,

  onCaptureState: noSubscription,
  onCaptureLevels: noSubscription,
  onCaptureSurface: noSubscription,
  onCaptureHint: noSubscription,
  onCaptureFocus: noSubscription,
  onCaptureEngine: noSubscription,
  onCaptureAddLine: noSubscription,
  onModelStatus: noSubscription,
  onModelProgress: noSubscription,
  onCallSignalUpdate: noSubscription,
  onTranscript: noSubscription,
  onCaptureStart: noSubscription,
  onCaptureStop: noSubscription,
  onHealth: noSubscription,
  onSubmitMeeting: noSubscription,
  onToastDismissed: noSubscription,
};
