/**
 * Each row of pixels is divided into this many bands. Comparing their brightness is faster than comparing all pixels.
 */
export const BANDS = 32;
const BAND_TOLERANCE = 1.5;
const LUMA_TOLERANCE = 20;

export const bandsDiffer = (a: number, b: number): boolean => Math.abs(a - b) > BAND_TOLERANCE;
export const pixelsDiffer = (a: number, b: number): boolean => Math.abs(a - b) > LUMA_TOLERANCE;

export interface FrameAnalysis {
  width: number;
  height: number;
  /** Brightness of each pixel, from 0 to 255. */
  luma: Uint8Array;
  /** Average brightness of each band, with `BANDS` values for each row of pixels. */
  bands: Float32Array;
  /** 1 for each band of pixels that differs from the one above or below it. Scrolling is visible only there. */
  detail: Uint8Array;
}

export interface Frame {
  width: number;
  height: number;
  /** RGBA values of each pixel. */
  data: Uint8ClampedArray | Uint8Array;
}

export function analyseFrame({ width, height, data }: Frame): FrameAnalysis {
  const luma = new Uint8Array(width * height);
  const bands = new Float32Array(height * BANDS);
  const detail = new Uint8Array(height * BANDS);
  const edges = Array.from({ length: BANDS + 1 }, (_, band) => Math.round((band * width) / BANDS));

  for (let row = 0, pixel = 0; row < height; row++) {
    for (let band = 0; band < BANDS; band++) {
      const count = (edges[band + 1] as number) - (edges[band] as number);
      let sum = 0;
      for (const end = pixel + count; pixel < end; pixel++) {
        const at = pixel * 4;
        const value = (77 * (data[at] as number) + 150 * (data[at + 1] as number) + 29 * (data[at + 2] as number)) >> 8;
        luma[pixel] = value;
        sum += value;
      }
      bands[row * BANDS + band] = count > 0 ? sum / count : 0;
    }
  }
  for (let cell = BANDS; cell < bands.length; cell++) {
    if (!bandsDiffer(bands[cell] as number, bands[cell - BANDS] as number)) continue;
    detail[cell] = 1;
    detail[cell - BANDS] = 1;
  }
  return { width, height, luma, bands, detail };
}
