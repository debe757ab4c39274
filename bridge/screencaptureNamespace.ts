import { type ScreencaptureNamespace, screencaptureFallbacks } from '../common/bridgeFallbacks';
import { CAPTURE_CHANNELS as channels, videoChannels } from '../common/captureChannels';
import { asGiven, buildNamespace, event, message, request, signal } from './buildNamespace';

/** Values aren't checked here, because the host checks every request. */
export const screencaptureNamespace = buildNamespace<ScreencaptureNamespace>('screencapture', screencaptureFallbacks, {
  listScreens: request(channels.listScreens),
  captureScreen: request(channels.captureScreen, asGiven),
  listWindows: request(channels.listWindows),
  captureWindow: request(channels.captureWindow, asGiven),
  captureArea: request(channels.captureArea, asGiven),
  captureAreaInteractive: request(channels.captureAreaInteractive, asGiven),
  selectArea: request(channels.selectArea, asGiven),

  copyImageToClipboard: request(channels.copyImageToClipboard, asGiven),
  saveImageToDefaultPath: request(channels.saveImageToDefaultPath, asGiven),
  saveVideoToDefaultPath: request(channels.saveVideoToDefaultPath, asGiven),
  listSavedCaptures: request(channels.listSavedCaptures),
  readVideoFile: request(channels.readVideoFile, asGiven),
  videoAddress: request(videoChannels.address, asGiven),
  readImageFile: request(channels.readImageFile, asGiven),
  readClipboardImage: request(channels.readClipboardImage),
  writeVideoFile: request(channels.writeVideoFile, asGiven),
  writeImageFile: request(channels.writeImageFile, asGiven),
  saveVideoThumbnail: request(channels.saveVideoThumbnail, asGiven),
  saveVideoWithDialog: request(channels.saveVideoWithDialog, asGiven),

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
  showRecordingBar: request(channels.recordingBarShow, asGiven),
  hideRecordingBar: request(channels.recordingBarHide),
  showCameraBubble: request(channels.showCameraBubble, asGiven),
  hideCameraBubble: request(channels.hideCameraBubble),
  showRecordingOverlay: request(channels.showRecordingOverlay, asGiven),
  sendRecordingBarMicLevel: message(channels.recordingBarMicLevel, asGiven),

  onAppMenuAction: event('app-menu-action'),
  onRecordingBarPauseCommand: signal(channels.recordingBarPauseCommand),
  onRecordingBarResumeCommand: signal(channels.recordingBarResumeCommand),
  onRecordingBarStopCommand: signal(channels.recordingBarStopCommand),
  onRecordingBarCancelConfirmedCommand: signal(channels.recordingBarCancelConfirmedCommand),
  onRecordingOverlayCommand: event(channels.recordingOverlayCommand),

  beginScrollCapture: request(channels.scrollCaptureBegin, asGiven),
  sendScrollCaptureStatus: message(channels.scrollCaptureStatus, asGiven),
  endScrollCapture: request(channels.scrollCaptureEnd, asGiven),
  onScrollCaptureCommand: event(channels.scrollCaptureCommand),

  openCaptureDialog: request(channels.openCaptureDialog, asGiven),
  onCaptureDialogResolved: event(channels.captureDialogResolved),
  openImageEditor: request(channels.openImageEditor, asGiven),
  stagedVideo: request(videoChannels.staged, asGiven),
  openVideoEditor: request(channels.openVideoEditor, asGiven),
  onLibraryChanged: signal(channels.libraryChanged),
});
