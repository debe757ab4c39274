import { displayWidth } from '../model/geometry';
import type { Size } from './annotations/useVideoAnnotations';

const MARGIN = 32;
const LEAST_HEIGHT = 120;

/**
 * Fits a video into the width of the viewport, and with `fitsHeight` also into its height. Never enlarges the video
 * beyond its resolution. Null while the video's size is unknown.
 */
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
