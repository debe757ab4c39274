/*
 * Moves the requesting window out of the way for a capture and brings it back afterwards. A
 * restore starts either from the page's own request or from the watcher set when the window was
 * hidden. Both paths end in `restore`, which does nothing visible if the capture began while
 * another program was in front.
 */
import { app, BrowserWindow } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { hostLog } from '../../hostLog';
import { repairDock } from '../../sideWindows/repairDock';
import { relaunchApp } from '../../startup/relaunchApp';
import { handleCapture, noPayload } from '../captureHost';
import { onRequesterGone } from '../windows/onRequesterGone';
import { captureBeganOnScreen } from './captureFocus';

/**
 * Ends the current watch on a requesting page. It starts as an empty function, so `restore` can
 * call it before any window was hidden.
 */
let stopWatching = (): void => {};

/** Installs the handlers that hide the requesting window during a capture, and restore it afterwards. */
export function installAppWindowHandlers(): void {
  handleCapture(channels.sendAppToBackground, noPayload, '', (_payload, { sender }) => {
    const win = BrowserWindow.fromWebContents(sender);
    if (!win || win.isDestroyed()) return;
    sendToBackground(win);
    stopWatching();
    // A crashed page can't send the request to restore its window, so the host restores it.
    stopWatching = onRequesterGone(sender, () => restore(win));
  });
  handleCapture(channels.relaunchApp, noPayload, '', relaunchApp);
  handleCapture(channels.restoreAppWindow, noPayload, '', (_payload, { sender }) => {
    const win = BrowserWindow.fromWebContents(sender);
    if (win) restore(win);
  });
}

function sendToBackground(win: BrowserWindow): void {
  if (process.platform === 'darwin') {
    win.hide();
    repairDock();
  } else win.minimize();
}

function restore(win: BrowserWindow): void {
  // The watch ends even if the window then stays hidden, so a page that goes away later can't
  // trigger a second restore.
  stopWatching();
  if (win.isDestroyed()) return;
  if (!captureBeganOnScreen()) {
    hostLog.info('[screencapture] restoreAppWindow skipped — capture began off screen');
    return;
  }
  hostLog.info('[screencapture] restoreAppWindow — bringing the app back');
  // On macOS the app itself may be hidden or behind another program, so it is brought forward
  // before its window.
  if (process.platform === 'darwin') {
    app.show();
    app.focus({ steal: true });
    repairDock();
  }
  if (win.isMinimized()) win.restore();
  win.show();
  win.moveTop();
  win.focus();
}
