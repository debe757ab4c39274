/*
 * Links the channels for screen lists, window lists and screenshots to the functions that do the
 * work. Each channel is registered with a payload check, an error text and its function. Screen
 * and area captures run inside a wrapper that gets the sender's window, while window captures and
 * both lists are passed on directly.
 */
import { BrowserWindow } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { handleCapture, noPayload } from '../captureHost';
import { preloadEditorWindow } from '../editor/createEditorWindow';
import { isCaptureAreaRequest, isCaptureScreenRequest, isCaptureWindowRequest } from '../payloadChecks';
import { runCaptureWithFocusRestore } from '../selection/runCaptureWithFocusRestore';
import { captureArea, captureScreen, captureWindow } from './captureStills';
import { listScreenSources, listWindowSources } from './screenSources';

const SETTLE_MS = 300;

/** Installs the handlers that list screens and windows or take screenshots without any user interaction. */
export function installStillHandlers(): void {
  handleCapture(channels.listScreens, noPayload, '', listScreenSources);
  handleCapture(channels.listWindows, noPayload, '', listWindowSources);
  handleCapture(
    channels.captureScreen,
    isCaptureScreenRequest,
    'Invalid capture request payload',
    (request, { sender }) => {
      preloadEditorWindow();
      // The window is null when the sender belongs to none. Hiding needs an explicit true, so a
      // request without `hideAppWindow` passes false.
      return runCaptureWithFocusRestore(BrowserWindow.fromWebContents(sender), () => captureScreen(request), {
        hideSender: request.hideAppWindow === true,
        settleAfterHideMs: SETTLE_MS,
      });
    },
  );
  handleCapture(
    channels.captureWindow,
    isCaptureWindowRequest,
    'Invalid window capture request payload',
    captureWindow,
  );
  handleCapture(
    channels.captureArea,
    isCaptureAreaRequest,
    'Invalid area capture request payload',
    (request, { sender }) =>
      runCaptureWithFocusRestore(BrowserWindow.fromWebContents(sender), () => captureArea(request)),
  );
}
