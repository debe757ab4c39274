import { clamp } from '../../common/clamp';
import { resizeBox } from '../draw/moveAnnotation';
import type { Box, HandleName, Point } from '../model/annotation';
import { boxFromPoints } from '../model/annotationBoxes';

export interface Size {
  width: number;
  height: number;
}

const SMALLEST = 8;
const between = (value: number, low: number, high: number) => clamp(value, low, Math.max(low, high));

export function clampCropRect(rect: Box, image: Size): Box {
  const x = between(rect.x, 0, image.width - SMALLEST);
  const y = between(rect.y, 0, image.height - SMALLEST);
  return {
    x,
    y,
    width: Math.max(SMALLEST, Math.min(rect.width, image.width - x)),
    height: Math.max(SMALLEST, Math.min(rect.height, image.height - y)),
  };
}

/** Returns the crop in whole pixels. */
export function cropSourceRect(rect: Box, image: Size): Box {
  const { x, y, width, height } = clampCropRect(rect, image);
  // Rounds the edges instead of the width and height. Otherwise, the crop could reach beyond the image.
  const [left, top] = [Math.round(x), Math.round(y)];
  return { x: left, y: top, width: Math.round(x + width) - left, height: Math.round(y + height) - top };
}

/** Returns the box between the point where the drag started and the pointer. The box ends at the image's edges. */
export function cropFromPoints(from: Point, to: Point, image: Size): Box {
  const inside = ({ x, y }: Point) => ({ x: between(x, 0, image.width), y: between(y, 0, image.height) });
  return boxFromPoints(inside(from), inside(to));
}

/** Moves or resizes the crop within the image. When one edge is dragged, the opposite edge stays in place. */
export function moveCropHandle(rect: Box, handle: HandleName, dx: number, dy: number, image: Size): Box {
  if (handle === 'move')
    return clampCropRect(
      {
        ...rect,
        x: between(rect.x + dx, 0, image.width - rect.width),
        y: between(rect.y + dy, 0, image.height - rect.height),
      },
      image,
    );
  const across = handle.endsWith('w') ? Math.max(dx, -rect.x) : Math.min(dx, image.width - rect.x - rect.width);
  const down = handle.startsWith('n') ? Math.max(dy, -rect.y) : Math.min(dy, image.height - rect.y - rect.height);
  return clampCropRect(resizeBox(rect, handle, across, down, SMALLEST), image);
}
