import type { NativeImage } from 'electron';
import type { CapturedImage } from '../../../common/captureRecords';

/** A still as pages and editors take it. */
export function toCapturedImage(image: NativeImage, scaleFactor?: number): CapturedImage {
  return {
    dataUrl: image.toDataURL(),
    ...image.getSize(),
    capturedAt: new Date().toISOString(),
    ...(scaleFactor && { scaleFactor }),
  };
}
