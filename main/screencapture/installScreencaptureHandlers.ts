import type { BrowserWindow } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../common/captureChannels';
import { hostLog } from '../hostLog';
import { relaunchApp } from '../startup/relaunchApp';
import { captureHandlers } from './captureHandlers';
import { handleCapture, noPayload, setCaptureMainWindow } from './captureHost';

type GetMainWindow = () => BrowserWindow | null;

let isInstalled = false;

/** Once for the whole run: a channel takes one handler. */
export function installScreencaptureHandlers(getMainWindow: GetMainWindow): void {
  if (isInstalled) return;
  isInstalled = true;
  registerCaptureIpcHandlers(getMainWindow);
  hostLog.info('[screencapture] IPC handlers installed');
}

export function registerCaptureIpcHandlers(getMainWindow: GetMainWindow): void {
  setCaptureMainWindow(getMainWindow);
  for (const install of captureHandlers) install();
  handleCapture(channels.relaunchApp, noPayload, '', relaunchApp);
  // Pages list their devices themselves.
  handleCapture(channels.listAudioDevices, noPayload, '', () => []);
}
