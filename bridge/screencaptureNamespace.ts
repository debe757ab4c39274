import { type ScreencaptureNamespace, screencaptureFallbacks } from '../common/bridgeFallbacks';
import { CAPTURE_CHANNELS as channels, videoChannels } from '../common/captureChannels';
import { buildNamespace, event, message, passUnchanged, request, signal } from './buildNamespace';

/** Values aren't checked here, because the host checks every request. */
export const screencaptureNamespace = buildNamespace<ScreencaptureNamespace>('screencapture', screencaptureFallbacks, {
  listScreens: request(channels.listScreens),
  captureScreen: request(channels.captureScreen, passUnchanged),
  listWindows: request(channels.listWindows),
  captureWindow: request(channels.captureWindow, passUnchanged),
  captureArea: request(channels.captureArea, passUnchanged),
  captureAreaInteractive: request(channels.captureAreaInteractive, passUnchanged),
  selectArea: request(channels.selectArea, passUnchanged),

  copyImageToClipboard: request(channels.copyImageToClipboard, passUnchanged),
  saveImageToDefaultPath: request(channels.saveImageToDefaultPath, passUnchanged),
  saveVideoToDefaultPath: request(channels.saveVideoToDefaultPath, passUnchanged),
  listSavedCaptures: request(channels.listSavedCaptures),
  readVideoFile: request(channels.readVideoFile, passUnchanged),
  videoAddress: request(videoChannels.address, passUnchanged),
  readImageFile: request(channels.readImageFile, passUnchanged),
  readClipboardImage: request(channels.readClipboardImage),
  writeVideoFile: request(channels.writeVideoFile, passUnchanged),
  writeImageFile: request(channels.writeImageFile, passUnchanged),
  saveVideoThumbnail: request(channels.saveVideoThumbnail, passUnchanged),
  saveVideoWithDialog: request(channels.saveVideoWithDialog, passUnchanged),

  listAudioDevices: request(channels.listAudioDevices),
  getScreenCapturePermissionStatus: request(channels.getScreenCapturePermissionStatus),
  requestScreenCaptureAccess: request(channels.requestScreenCaptureAccess),
  openScreenCaptureSettings: request(channels.openScreenCaptureSettings),
  getMicrophonePermissionStatus: request(channels.getMicrophonePermissionStatus),
  requestMicrophoneAccess: request(channels.requestMicrophoneAccess),
  openMicrophonePrivacySettings: request(channels.openMicrophonePrivacySettings),
  getCameraPermissionStatus: request(channels.getCameraPermissionStatus),
  requestCameraAccess: request(channels.requestCameraAccess),
  openCameraPrivacySettings: request(channels.openCameraPrivacySettings),
  getCaptureLaunchDiagnostics: request(channels.captureLaunchDiagnostics),
  getDevRuntimeDiagnostics: request(channels.captureDevShellDiagnostics),

  sendAppToBackground: request(channels.sendAppToBackground),
  restoreAppWindow: request(channels.restoreAppWindow),
  relaunchApp: request(channels.relaunchApp),

  showCaptureFrame: request(channels.captureFrameShow),
  hideCaptureFrame: request(channels.captureFrameHide),
  showRecordingBar: request(channels.recordingBarShow, passUnchanged),
  hideRecordingBar: request(channels.recordingBarHide),
  showCameraBubble: request(channels.showCameraBubble, passUnchanged),
  hideCameraBubble: request(channels.hideCameraBubble),
  showRecordingOverlay: request(channels.showRecordingOverlay, passUnchanged),
  sendRecordingBarMicLevel: message(channels.recordingBarMicLevel, passUnchanged),

  onAppMenuAction: event('app-menu-action'),
  onRecordingBarPauseCommand: signal(channels.recordingBarPauseCommand),
  onRecordingBarResumeCommand: signal(channels.recordingBarResumeCommand),
  onRecordingBarStopCommand: signal(channels.recordingBarStopCommand),
  onRecordingBarCancelConfirmedCommand: signal(channels.recordingBarCancelConfirmedCommand),
  onRecordingOverlayCommand: event(channels.recordingOverlayCommand),

  beginScrollCapture: request(channels.scrollCaptureBegin, passUnchanged),
  sendScrollCaptureStatus: message(channels.scrollCaptureStatus, passUnchanged),
  endScrollCapture: request(channels.scrollCaptureEnd, passUnchanged),
  onScrollCaptureCommand: event(channels.scrollCaptureCommand),

  openCaptureDialog: request(channels.openCaptureDialog, passUnchanged),
  onCaptureDialogResolved: event(channels.captureDialogResolved),
  openImageEditor: request(channels.openImageEditor, passUnchanged),
  stagedVideo: request(videoChannels.staged, passUnchanged),
  openVideoEditor: request(channels.openVideoEditor, passUnchanged),
  onLibraryChanged: signal(channels.libraryChanged),
});
