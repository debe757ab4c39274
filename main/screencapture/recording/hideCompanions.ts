import { hideCameraBubble } from '../camera/cameraBubble';
import { hideCaptureFrame } from './captureFrame';

/** Hides what the recording page shows beside its controls, in case the page has gone. */
export function hideCompanions(): void {
  hideCameraBubble();
  hideCaptureFrame();
}
