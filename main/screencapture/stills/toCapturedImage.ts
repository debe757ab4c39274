/*
 * Turns an image into a capture record stamped with the current time; a `scaleFactor` of 0 or
 * undefined is left out.
 */
import type { NativeImage } from 'electron';
import type { CapturedImage } from '../../../common/captureRecords';

export function toCapturedImage(image: NativeImage, scaleFactor?: number): CapturedImage {
  return {
    dataUrl: image.toDataURL(),
    ...image.getSize(),
    capturedAt: new Date().toISOString(),
    ...(scaleFactor && { scaleFactor }),
  };
}
