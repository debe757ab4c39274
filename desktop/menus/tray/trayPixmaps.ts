import type { NativeImage } from '../../app/nativeImage';

export type Pixmap = [width: number, height: number, argb: Buffer];

/** Heights of the icon in pixels, for desktop panels on normal and high-resolution screens. */
const heights = [22, 24, 32, 48, 64];

function pixmap(image: NativeImage): Pixmap {
  const { width, height, rgba } = image.toPixels();
  const argb = Buffer.alloc(rgba.length);
  for (let at = 0; at < rgba.length; at += 4) {
    argb[at] = rgba[at + 3] as number;
    rgba.copy(argb, at + 1, at, at + 3);
  }
  return [width, height, argb];
}

/**
 * Returns the image in several sizes, because the desktop's panel scales images badly. None is larger than the
 * original.
 */
export function trayPixmaps(image: NativeImage): Pixmap[] {
  if (image.isEmpty()) return [];
  const own = image.getSize().height;
  const smaller = heights.filter((height) => height < own).map((height) => pixmap(image.resize({ height })));
  return own <= (heights.at(-1) as number) ? [...smaller, pixmap(image)] : smaller;
}
