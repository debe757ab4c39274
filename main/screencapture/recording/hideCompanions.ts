import { hideCameraBubble } from '../camera/cameraBubble';
import { hideCaptureFrame } from './captureFrame';

/** What the recording page shows beside its controls, and can't take away any more when it is gone. */
export function hideCompanions(): void {
  hideCameraBubble();
  hideCaptureFrame();
}
