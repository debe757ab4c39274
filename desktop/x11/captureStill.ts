import type { Rectangle } from 'electron';
import { NativeImage, nativeImage } from '../app/nativeImage';
import type { XConnection } from './XConnection';

const EVERY_PLANE = 0xffffffff;
const WHOLE_PIXELS = 2;
const PIXEL_BYTES = 4;
/**
 * Maximum number of bytes that are read at once. A large image is read in strips, so that it blocks neither the X
 * server nor the host.
 */
const STRIP_BYTES = 4 * 2 ** 20;

/** Returns by how many bits a pixel must be shifted to get its red, green and blue. This differs between screens. */
function colourPlaces(connection: XConnection): number[] {
  const [server] = connection.display.screen;
  const visuals = Object.assign({}, ...Object.values(server?.depths ?? {}));
  const { red_mask = 0xff0000, green_mask = 0xff00, blue_mask = 0xff } = visuals[server?.root_visual ?? 0] ?? {};
  return [red_mask, green_mask, blue_mask].map((mask) => 24 - Math.clz32(mask));
}

/** Converts the pixels of the X server to opaque RGBA. */
function convert(pixels: Uint32Array, [red = 0, green = 0, blue = 0]: number[], result: Uint32Array): void {
  for (let index = 0; index < pixels.length; index++) {
    const pixel = pixels[index] as number;
    const redAndGreen = ((pixel >>> red) & 0xff) | (((pixel >>> green) & 0xff) << 8);
    result[index] = 0xff000000 | (((pixel >>> blue) & 0xff) << 16) | redAndGreen;
  }
}

/** Captures an area of a window or of the screen, in pixels. Returns an empty image if the window is not shown. */
export async function captureStill(connection: XConnection, window: number, area: Rectangle): Promise<NativeImage> {
  const { x, y, width, height } = area;
  if (width < 1 || height < 1) return nativeImage.createEmpty();
  const places = colourPlaces(connection);
  const result = new Uint32Array(width * height);
  const rows = Math.max(Math.floor(STRIP_BYTES / (width * PIXEL_BYTES)), 1);
  for (let top = 0; top < height; top += rows) {
    const part = Math.min(rows, height - top);
    const strip = await connection.ask<{ data: Buffer }>((client, done) =>
      client.GetImage(WHOLE_PIXELS, window, x, y + top, width, part, EVERY_PLANE, done),
    );
    if (strip?.data.length !== width * part * PIXEL_BYTES) return nativeImage.createEmpty();
    const pixels = new Uint32Array(strip.data.buffer, strip.data.byteOffset, width * part);
    convert(pixels, places, result.subarray(top * width));
  }
  return new NativeImage({ width, height, rgba: Buffer.from(result.buffer) });
}
