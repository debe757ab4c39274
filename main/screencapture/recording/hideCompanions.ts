import { hideCameraBubble } from '../camera/cameraBubble';
import { hideCaptureFrame } from './captureFrame';

/** Closes the camera and the area frame. The recording page does this itself, unless it has crashed. */
export function hideCompanions(): void {
  hideCameraBubble();
  hideCaptureFrame();
}
