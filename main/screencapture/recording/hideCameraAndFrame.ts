import { hideCameraBubble } from '../camera/cameraBubble';
import { hideCaptureFrame } from './captureFrame';

/**
 * Closes the camera window and the frame around the recorded area. The recording page does this itself, but can't after
 * a crash.
 */
export function hideCameraAndFrame(): void {
  hideCameraBubble();
  hideCaptureFrame();
}
