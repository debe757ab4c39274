/*
 * Lets a page show or hide the area frame and open the recording overlay. The page that sends the
 * request becomes the owner of the recording, and its answer waits until the user has started the
 * recording or left the overlay.
 */
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { handleCapture, noPayload } from '../captureHost';
import { isRecordingOverlayRequest } from '../payloadChecks';
import { hideCaptureFrame, showCaptureFrame } from './captureFrame';
import { showRecordingOverlay } from './showRecordingOverlay';

export function installRecordingOverlayHandlers(): void {
  handleCapture(channels.captureFrameShow, noPayload, '', showCaptureFrame);
  handleCapture(channels.captureFrameHide, noPayload, '', hideCaptureFrame);
  handleCapture(
    channels.showRecordingOverlay,
    (_value): _value is unknown => true,
    '',
    async (payload, { sender }) => {
      // An invalid request is treated as a request to record the full screen.
      const request = isRecordingOverlayRequest(payload) ? payload : { mode: 'fullscreen' as const };
      const { mode, autoStart, displayId } = request;
      // A missing `autoStart` becomes false, so an invalid request still waits for a click on
      // Start.
      return { started: await showRecordingOverlay(mode, sender.id, autoStart === true, displayId) };
    },
  );
}
