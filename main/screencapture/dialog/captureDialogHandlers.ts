/*
 * Connects the dialog to the pages through IPC. One channel opens the dialog and later sends the
 * answer back to the page that asked. The other two serve the dialog's own page, which fetches its
 * request and returns the user's answer.
 */
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { fromWindow, handleCapture, noPayload, onCapture } from '../captureHost';
import { preloadEditorWindow } from '../editor/createEditorWindow';
import { setCaptureBeganOnScreen } from '../focus/captureFocus';
import { isCaptureDialogAnswer, isCaptureDialogRequest } from '../payloadChecks';
import { isAppFrontmost } from '../selection/runCaptureWithFocusRestore';
import { onRequesterGone } from '../windows/onRequesterGone';
import { captureDialog as dialog } from './captureDialog';

export function installCaptureDialogHandlers(): void {
  handleCapture(
    channels.openCaptureDialog,
    isCaptureDialogRequest,
    'openCaptureDialog: invalid payload',
    async (request, { sender }) => {
      // Must be determined before the dialog opens, because the dialog takes the focus.
      setCaptureBeganOnScreen(await isAppFrontmost());
      // Closing an unanswered dialog cancels it, so the handler below also runs when the requester
      // disappears.
      const stopWatching = onRequesterGone(sender, () => dialog.close());
      dialog.open(request, (answer) => {
        stopWatching();
        // After such a cancellation the requester may be destroyed, and sending to it would throw.
        if (!sender.isDestroyed()) sender.send(channels.captureDialogResolved, answer);
        dialog.close();
        if (answer.kind === 'window-picker') preloadEditorWindow();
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
