import type { BrowserWindow } from 'electron';
import { hostLog } from '../hostLog';
import { captureHandlers } from './captureHandlers';
import { setCaptureMainWindow } from './captureHost';

type GetMainWindow = () => BrowserWindow | null;

let isInstalled = false;

/** Only the first call has an effect, because a channel can have only one handler. */
export function installScreencaptureHandlers(getMainWindow: GetMainWindow): void {
  if (isInstalled) return;
  isInstalled = true;
  registerCaptureIpcHandlers(getMainWindow);
  hostLog.info('[screencapture] IPC handlers installed');
}

export function registerCaptureIpcHandlers(getMainWindow: GetMainWindow): void {
  setCaptureMainWindow(getMainWindow);
  for (const install of captureHandlers) install();
}
