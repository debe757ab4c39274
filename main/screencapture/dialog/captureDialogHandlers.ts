import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { fromWindow, handleCapture, noPayload, onCapture } from '../captureHost';
import { prepareEditorWindow } from '../editor/createEditorWindow';
import { setCaptureBeganOnScreen } from '../focus/captureFocus';
import { isCaptureDialogAnswer, isCaptureDialogRequest } from '../payloadTests';
import { isAppFrontmost } from '../selection/runCaptureWithFocusRestore';
import { onAskerGone } from '../windows/onAskerGone';
import { captureDialog as dialog } from './captureDialog';

export function installCaptureDialogHandlers(): void {
  handleCapture(
    channels.openCaptureDialog,
    isCaptureDialogRequest,
    'openCaptureDialog: invalid payload',
    async (request, { sender }) => {
      setCaptureBeganOnScreen(await isAppFrontmost());
      const stopWatching = onAskerGone(sender, () => dialog.close());
      dialog.open(request, (answer) => {
        stopWatching();
        if (!sender.isDestroyed()) sender.send(channels.captureDialogResolved, answer);
        dialog.close();
        if (answer.kind === 'window-picker') prepareEditorWindow();
      });
    },
  );
  handleCapture(channels.getCaptureDialogPayload, noPayload, '', dialog.getPayload);
  onCapture(
    channels.captureDialogResult,
    isCaptureDialogAnswer,
    (answer) => dialog.deliver(answer),
    fromWindow(() => dialog.getWindow()),
  );
}
