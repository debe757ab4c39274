/*
 * Registers two requests that let the user select an area: one returns a captured image, the other
 * only the area. Both run through `runCaptureWithFocusRestore`, and `nullIfCancelled` turns a
 * cancelled selection into null while other errors reach the caller. Installing the handlers also
 * starts the preloading of the drawing windows.
 */
import { BrowserWindow } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { handleCapture } from '../captureHost';
import { isInteractiveAreaRequest, isSelectAreaRequest } from '../payloadChecks';
import { captureAreaInteractive } from './captureAreaInteractive';
import { keepDrawingWindowsReady } from './drawingWindows';
import { nullIfCancelled, runCaptureWithFocusRestore } from './runCaptureWithFocusRestore';
import { selectArea } from './selectArea';

const SETTLE_MS = 300;

export function installAreaHandlers(): void {
  keepDrawingWindowsReady();
  handleCapture(
    channels.captureAreaInteractive,
    isInteractiveAreaRequest,
    'Invalid interactive area capture request payload',
    ({ hideAppWindow, useNativeCapture }, { sender }) =>
      nullIfCancelled(() =>
        runCaptureWithFocusRestore(
          BrowserWindow.fromWebContents(sender),
          () => captureAreaInteractive(useNativeCapture === true),
          { expectsHandoff: true, hideSender: hideAppWindow === true, settleAfterHideMs: SETTLE_MS },
        ),
      ),
  );
  // A fixed frame needs both sides: with a width of 300 and no height, or a height of 0, the user
  // draws freely. `isStep` marks the selection as part of a larger capture, so it doesn't decide
  // anew whether the capture began in the app.
  handleCapture(
    channels.selectArea,
    isSelectAreaRequest,
    'Invalid select area request payload',
    ({ fixedWidth: width, fixedHeight: height }, { sender }) =>
      nullIfCancelled(() =>
        runCaptureWithFocusRestore(
          BrowserWindow.fromWebContents(sender),
          () => selectArea(width && height ? { width, height } : undefined),
          { expectsHandoff: true, isStep: true },
        ),
      ),
  );
}
