/*
 * Takes a screenshot of each display that can be captured, and cuts rectangles out of such images.
 * The frames are keyed by display ID. A rectangle in screen coordinates has to go through
 * toFramePixels before cropScreenFrame can use it, because cropping counts in pixels of the image.
 */
import type { NativeImage, Rectangle } from 'electron';
import type { Area, CapturedImage } from '../../../common/captureRecords';
import { clamp } from '../../../common/clamp';
import { hostLog } from '../../hostLog';
import { displayOf, hasUsableStill, listRawScreenSources } from './screenSources';
import { toCapturedImage } from './toCapturedImage';

/** A screenshot of one display. */
export interface DisplayFrame {
  image: NativeImage;
  /** In pixels. */
  width: number;
  height: number;
  scaleFactor?: number;
  /** ISO 8601. */
  capturedAt?: string;
}

/** Keyed by display ID. */
export type FrameMap = Map<string, DisplayFrame>;

const sinceStart = (start: number): number => Math.round(performance.now() - start);

export async function captureAllScreenFrames(): Promise<FrameMap> {
  const start = performance.now();
  const sources = await listRawScreenSources();
  // A source without a display ID would have no key. So the map can have fewer entries than there
  // are displays, or none, and callers must expect a missing frame.
  const usable = sources.filter((source) => source.display_id && hasUsableStill(source));
  const frames: FrameMap = new Map(
    usable.map((source) => {
      const scaleFactor = displayOf(source)?.scaleFactor;
      // The scale factor is left out, not set to 1, when the display of the source isn't found.
      const frame = { image: source.thumbnail, ...source.thumbnail.getSize(), ...(scaleFactor && { scaleFactor }) };
      return [source.display_id, frame];
    }),
  );
  hostLog.info('[screencapture:timing] captureAllScreenFrames', {
    displays: frames.size,
    ms: sinceStart(start),
    frames: [...frames].map(([displayId, { width, height, scaleFactor = 1 }]) => ({
      displayId,
      size: `${width}x${height}`,
      scaleFactor,
    })),
  });
  return frames;
}

/**
 * Returns the part of the rectangle that is inside the screenshot, in whole pixels. The given width and height may be
 * negative, if the user has drawn to the left or upwards.
 */
export function clampSelectionToFrame(rect: Area, width: number, height: number): Rectangle {
  if (width <= 0 || height <= 0) throw new Error('Invalid capture bounds');
  // Sorting the two edges handles negative sizes. In an image 20 pixels wide, x 18 and width -8
  // give the edges 10 and 18, so the width is 8.
  const left = clamp(Math.min(rect.x, rect.x + rect.width), 0, width);
  const right = clamp(Math.max(rect.x, rect.x + rect.width), 0, width);
  const top = clamp(Math.min(rect.y, rect.y + rect.height), 0, height);
  const bottom = clamp(Math.max(rect.y, rect.y + rect.height), 0, height);
  // Rounding down both the position and the size keeps the result inside the image. Edges at 10.6
  // and 20.4 give x 10 and width 9.
  const size = { width: Math.floor(right - left), height: Math.floor(bottom - top) };
  if (size.width < 1 || size.height < 1) throw new Error('Selection is outside the captured display bounds');
  return { x: Math.floor(left), y: Math.floor(top), ...size };
}

/** Converts screen coordinates to pixels of the screenshot, which may be scaled differently in each direction. */
export function toFramePixels(rect: Area, bounds: Rectangle, frame: { width: number; height: number }): Area {
  // For a display 1600 wide at x 1600 and a frame 3200 wide, the ratio is 2, so a rectangle at x
  // 1700 starts at pixel 200. A display without a size gets the ratio 1, which avoids dividing by
  // zero.
  const ratioX = bounds.width > 0 ? frame.width / bounds.width : 1;
  const ratioY = bounds.height > 0 ? frame.height / bounds.height : 1;
  return {
    x: (rect.x - bounds.x) * ratioX,
    y: (rect.y - bounds.y) * ratioY,
    width: rect.width * ratioX,
    height: rect.height * ratioY,
  };
}

/**
 * `rect` is in pixels of the frame and may stick out of it. If nothing of it is inside, this
 * throws.
 */
export function cropScreenFrame(frame: DisplayFrame, rect: Area): CapturedImage {
  const start = performance.now();
  const crop = clampSelectionToFrame(rect, frame.width, frame.height);
  const image = frame.image.crop(crop);
  const cropMs = sinceStart(start);
  const captured = toCapturedImage(image, frame.scaleFactor);
  hostLog.info('[screencapture:timing] cropScreenFrame', {
    cropMs,
    encodeMs: sinceStart(start) - cropMs,
    totalMs: sinceStart(start),
    characters: captured.dataUrl.length,
    frame: `${frame.width}x${frame.height}`,
    crop: `${crop.width}x${crop.height}`,
  });
  return captured;
}
