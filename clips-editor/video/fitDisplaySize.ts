import { displayWidth } from '../model/geometry';
import type { Size } from './annotations/useVideoAnnotations';

const MARGIN = 32;
const LEAST_HEIGHT = 120;

/** How large a clip is shown: all of it, with no more screen pixels than it has itself. Null while its size isn't known. */
export function fitDisplaySize(
  video: Size,
  viewport: Size | null,
  fitsHeight: boolean,
  pixelRatio: number,
): Size | null {
  const { width, height } = video;
  if (width <= 0 || height <= 0) return null;
  const room = Math.max(1, (viewport?.width || width) - MARGIN);
  const roomBelow = fitsHeight ? Math.max(LEAST_HEIGHT, (viewport?.height ?? 0) - MARGIN) : Number.POSITIVE_INFINITY;
  const scale = Math.min(room / width, roomBelow / height, displayWidth(width, pixelRatio) / width);
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}
