/*
 * Computes where a selected screen area lies in the captured frames, and how tall the stitched
 * image may become.
 */
import type { Area } from '../../../common/captureRecords';
import { clamp } from '../../../common/clamp';
import { evenCaptureRect, positiveNumberOr, type Size } from '../captureSizes';

const MOST_ROWS = 30_000;
const MOST_PIXELS = 48_000_000;

/**
 * Up to a width of 1600 the row limit applies, and beyond it the pixel limit.
 */
export const maxStitchedHeight = (viewWidth: number): number =>
  Math.min(MOST_ROWS, Math.floor(MOST_PIXELS / Math.max(1, viewWidth)));

interface ScreenSize {
  width?: number;
  scaleFactor?: number;
}

/** Converts an area of the screen, in points, to pixels of the captured frames. */
export function viewRectangle(frame: Size, area: Area, { width, scaleFactor }: ScreenSize): Area {
  const scale = positiveNumberOr(scaleFactor, 1);
  // A stream may be smaller than its screen: 1440 / 2880 at scale factor 2 gives 1.
  const factor = width ? (frame.width / width) * scale : scale;
  const drawn = evenCaptureRect({
    x: area.x * factor,
    y: area.y * factor,
    width: area.width * factor,
    height: area.height * factor,
  });
  // Keeps the origin at least two pixels inside the frame, so that the size below can't be cut to
  // zero.
  const x = clamp(drawn.x, 0, frame.width - 2);
  const y = clamp(drawn.y, 0, frame.height - 2);
  return { x, y, width: Math.min(drawn.width, frame.width - x), height: Math.min(drawn.height, frame.height - y) };
}
