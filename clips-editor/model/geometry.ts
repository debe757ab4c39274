import type { Box, Point } from './annotation';

const degrees = (radians: number) => (radians * 180) / Math.PI;

/** Rotates a point around a centre. `angle` is in degrees, clockwise on the screen. */
export function rotatePoint(point: Point, centre: Point, angle: number): Point {
  const radians = (angle * Math.PI) / 180;
  const [sin, cos] = [Math.sin(radians), Math.cos(radians)];
  const [dx, dy] = [point.x - centre.x, point.y - centre.y];
  return { x: centre.x + dx * cos - dy * sin, y: centre.y + dx * sin + dy * cos };
}

/** Returns the direction from the centre to the point in degrees. 0 is straight up, and 90 is to the right. */
export const pointerAngle = (point: Point, centre: Point): number =>
  degrees(Math.atan2(point.x - centre.x, centre.y - point.y));

export const distance = (one: Point, other: Point): number => Math.hypot(other.x - one.x, other.y - one.y);

export const centreOf = ({ x, y, width, height }: Box): Point => ({ x: x + width / 2, y: y + height / 2 });

export const pointInBox = (point: Point, { x, y, width, height }: Box): boolean =>
  point.x >= x && point.x <= x + width && point.y >= y && point.y <= y + height;

export const overlap = (one: Box, other: Box): boolean =>
  one.x < other.x + other.width &&
  other.x < one.x + one.width &&
  one.y < other.y + other.height &&
  other.y < one.y + one.height;

/** Returns a box that is larger by `by` on every side. */
export const growBox = ({ x, y, width, height }: Box, by: number): Box => ({
  x: x - by,
  y: y - by,
  width: width + 2 * by,
  height: height + 2 * by,
});

export function boxAround(points: readonly Point[]): Box {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { x, y } of points) {
    left = Math.min(left, x);
    top = Math.min(top, y);
    right = Math.max(right, x);
    bottom = Math.max(bottom, y);
  }
  return points.length > 0 ? { x: left, y: top, width: right - left, height: bottom - top } : noBox;
}

const noBox: Box = { x: 0, y: 0, width: 0, height: 0 };

export const cornersOf = ({ x, y, width, height }: Box): Point[] => [
  { x, y },
  { x: x + width, y },
  { x: x + width, y: y + height },
  { x, y: y + height },
];

/**
 * Returns the width at which to display an image. A screenshot of a high-resolution screen has several image pixels per
 * display pixel, so it is displayed smaller.
 */
export function displayWidth(imageWidth: number, factor: number | undefined): number {
  if (!Number.isFinite(imageWidth) || imageWidth <= 0) return 0;
  return factor !== undefined && Number.isFinite(factor) && factor > 0 ? imageWidth / factor : imageWidth;
}

/**
 * Largest ratio of height to width at which an image is fitted into the window. A longer screenshot would be too small
 * to read, so it is scrolled.
 */
const TALL = 1.5;

export const isTall = ({ width, height }: { width: number; height: number }): boolean => height > TALL * width;

/** Pixels of a large screen. */
const LARGE = { width: 2560, height: 1440 };

/**
 * Returns the number of image pixels per display pixel, by which annotations are enlarged. Photos have no scale factor,
 * but more pixels than a screen. Without enlargement, a text on a photo would be too small to read.
 */
export function markScaleOf(
  image: { width: number; height: number; scaleFactor?: number | undefined },
  pixelRatio: number,
): number {
  const { width, height, scaleFactor } = image;
  return scaleFactor || Math.max(pixelRatio, width / LARGE.width, isTall(image) ? 0 : height / LARGE.height);
}

/** Adds transparency to a colour. Colours that aren't in hexadecimal format are returned unchanged. */
export function hexToRgba(colour: string, alpha: number): string {
  const written = colour.replace(/^#/, '');
  const digits = written.length === 3 ? [...written].map((digit) => digit + digit).join('') : written;
  if (!/^[\da-f]{6}$/i.test(digits)) return colour;
  const channels = [0, 2, 4].map((at) => Number.parseInt(digits.slice(at, at + 2), 16));
  return `rgba(${[...channels, alpha].join(', ')})`;
}

export const textPadding = (fontSize: number): number => Math.max(4, Math.round(0.35 * fontSize));
export const textLineHeight = (fontSize: number): number => Math.round(1.3 * fontSize);
