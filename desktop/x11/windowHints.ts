import type { Rectangle } from 'electron';
import type { IconPixels } from './NativeWindow';

export interface SizeLimits {
  minWidth?: number;
  minHeight?: number;
  maxWidth?: number;
  maxHeight?: number;
}

export const isFixed = ({ minWidth, minHeight, maxWidth, maxHeight }: SizeLimits): boolean =>
  Boolean(maxWidth && maxHeight) && minWidth === maxWidth && minHeight === maxHeight;

const GIVEN = { position: 1, size: 2, minSize: 16, maxSize: 32, gravity: 512 };
/**
 * With this value, a window's position is that of its content, not of the frame around it. Otherwise, setting the
 * current position again would move the window.
 */
const STATIC_GRAVITY = 10;
const LARGEST = 32_767;

/** Returns `WM_NORMAL_HINTS`: the window's position, size and size limits. */
export function sizeHints(bounds: Rectangle, limits: SizeLimits): number[] {
  const { minWidth, minHeight, maxWidth, maxHeight } = limits;
  const hasMaximum = Boolean(maxWidth || maxHeight);
  const flags = GIVEN.position | GIVEN.size | GIVEN.minSize | (hasMaximum ? GIVEN.maxSize : 0) | GIVEN.gravity;
  const size = [bounds.x, bounds.y, bounds.width, bounds.height];
  const range = [minWidth || 1, minHeight || 1, maxWidth || LARGEST, maxHeight || LARGEST];
  return [flags, ...size, ...range, 0, 0, 0, 0, 0, 0, 0, 0, STATIC_GRAVITY];
}

const GIVEN_DECORATIONS = 2;

/** Returns `_MOTIF_WM_HINTS`, which show or hide the window's frame. */
export const frameHints = (hasFrame: boolean): number[] => [GIVEN_DECORATIONS, 0, hasFrame ? 1 : 0, 0, 0];

const GIVEN_INPUT = 1;
const GIVEN_FIRST_STATE = 2;
const URGENT = 256;

/**
 * Returns `WM_HINTS`: whether the window can be focused, whether it opens minimised, and whether it needs the user's
 * attention.
 */
export function generalHints(isFocusable: boolean, firstState: number, isUrgent: boolean): number[] {
  const flags = GIVEN_INPUT | GIVEN_FIRST_STATE | (isUrgent ? URGENT : 0);
  return [flags, isFocusable ? 1 : 0, firstState, 0, 0, 0, 0, 0, 0];
}

/** Returns `_NET_WM_ICON`: the width, the height and the ARGB pixels of each icon. */
export function iconData(icons: readonly IconPixels[]): Buffer {
  const images = icons.map(({ width, height, rgba }) => {
    const image = new Uint32Array(2 + width * height);
    image.set([width, height]);
    for (let index = 0, at = 0; index < width * height; index++, at += 4) {
      const [red, green, blue, alpha] = [rgba[at] ?? 0, rgba[at + 1] ?? 0, rgba[at + 2] ?? 0, rgba[at + 3] ?? 0];
      image[index + 2] = (alpha << 24) | (red << 16) | (green << 8) | blue;
    }
    return Buffer.from(image.buffer);
  });
  return Buffer.concat(images);
}
