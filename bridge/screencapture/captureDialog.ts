/*
 * Connects the capture dialog to the host. The page requests its payload, receives later updates
 * and sends one answer per `submit` call. It also gets the theme bridge.
 */
import { ipcRenderer } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../common/captureChannels';
import { exposeSideBridge } from '../exposeSideBridge';
import { invokeHost } from '../invokeHost';
import { exposeAppTheme } from './appTheme';
import { listen } from './listen';

exposeSideBridge('captureDialog', {
  getPayload: () => invokeHost(channels.getCaptureDialogPayload),
  onPayloadUpdated: (handler) => listen(channels.captureDialogPayloadUpdated, handler),
  listWindows: () => invokeHost(channels.listWindows),
  submit: (answer) => ipcRenderer.send(channels.captureDialogResult, answer),
});
// Adds a second, separate object named `appTheme` to the page.
exposeAppTheme();
