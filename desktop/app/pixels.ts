import { decode as decodeJpeg, encode as encodeJpeg } from 'jpeg-js';
import { PNG } from 'pngjs';
import { imageFacts } from '../../common/imageFacts';

export interface Size {
  width: number;
  height: number;
}

export interface Pixels extends Size {
  /** Red, green, blue and opacity of each pixel, row by row. The colours are not multiplied by the opacity. */
  rgba: Buffer;
}

export const noPixels: Pixels = { width: 0, height: 0, rgba: Buffer.alloc(0) };

export const isPng = (bytes: Buffer): boolean => bytes.length > 8 && bytes.readUInt32BE(0) === 0x89504e47;
const isJpeg = (bytes: Buffer) => bytes[0] === 0xff && bytes[1] === 0xd8;

/**
 * Rotates and mirrors a photo according to its EXIF orientation, a number from 1 to 8. For 5 to 8, the photo lies on
 * its side, so its width and height are swapped.
 */
function turnPixels(stored: Pixels, orientation: number): Pixels {
  if (orientation === 1) return stored;
  const isOnSide = orientation >= 5;
  const [width, height] = isOnSide ? [stored.height, stored.width] : [stored.width, stored.height];
  const isXBackwards = [2, 3, 6, 7].includes(orientation);
  const isYBackwards = [3, 4, 7, 8].includes(orientation);
  const from = new Uint32Array(stored.rgba.buffer, stored.rgba.byteOffset, stored.width * stored.height);
  const turned = new Uint32Array(width * height);
  for (let y = 0; y < height; y += 1) {
    const down = isYBackwards ? height - 1 - y : y;
    for (let x = 0; x < width; x += 1) {
      const across = isXBackwards ? width - 1 - x : x;
      turned[y * width + x] = from[isOnSide ? across * stored.width + down : down * stored.width + across] as number;
    }
  }
  return { width, height, rgba: Buffer.from(turned.buffer) };
}

/** Decodes an image file. Returns an image without pixels if the file is damaged or in an unknown format. */
export function decodeImage(bytes: Buffer): Pixels {
  try {
    if (isPng(bytes)) {
      const { width, height, data } = PNG.sync.read(bytes);
      return { width, height, rgba: data };
    }
    if (isJpeg(bytes)) {
      const { width, height, data } = decodeJpeg(bytes, { useTArray: true, maxMemoryUsageInMB: 1024 });
      const stored = { width, height, rgba: Buffer.from(data.buffer, data.byteOffset, data.byteLength) };
      return turnPixels(stored, imageFacts(bytes)?.orientation ?? 1);
    }
  } catch {}
  return noPixels;
}

export function encodePng({ width, height, rgba }: Pixels): Buffer {
  const png = new PNG({ width, height });
  png.data = rgba;
  // With these options, encoding is about four times as fast as with the library's default, and the files have about
  // the same size.
  return PNG.sync.write(png, { filterType: 1, deflateLevel: 3, deflateStrategy: 0 });
}

export function encodeJpg({ width, height, rgba }: Pixels, quality: number): Buffer {
  return Buffer.from(encodeJpeg({ width, height, data: rgba }, quality).data);
}

/** Converts RGBA pixels to BGRA, which screens use, or back. */
export function swapRedAndBlue(pixels: Buffer): Buffer {
  const swapped = Buffer.from(pixels);
  for (let at = 0; at + 3 < swapped.length; at += 4) {
    const red = swapped[at] as number;
    swapped[at] = swapped[at + 2] as number;
    swapped[at + 2] = red;
  }
  return swapped;
}
