import { clamp } from '../../common/clamp';
import type { Pixels, Size } from './pixels';

/**
 * Describes how to scale the width or the height. For each new pixel, it contains the old pixels to combine and their
 * weights.
 */
interface Shares {
  /**
   * For each new pixel, the index of its first entry in `sources` and `weights`. The last value is the length of these
   * arrays.
   */
  starts: Uint32Array;
  sources: Uint32Array;
  weights: Float32Array;
}

function shares(from: number, to: number): Shares {
  const step = from / to;
  const starts = new Uint32Array(to + 1);
  const sources: number[] = [];
  const weights: number[] = [];
  const add = (source: number, weight: number) => {
    if (weight <= 0) return;
    sources.push(Math.min(source, from - 1));
    weights.push(weight);
  };
  for (let at = 0; at < to; at++) {
    if (step <= 1) {
      const centre = clamp((at + 0.5) * step - 0.5, 0, from - 1);
      const first = Math.floor(centre);
      add(first, 1 - (centre - first));
      add(first + 1, centre - first);
    } else {
      const [start, end] = [at * step, Math.min((at + 1) * step, from)];
      for (let source = Math.floor(start); source < end; source++) {
        add(source, (Math.min(source + 1, end) - Math.max(source, start)) / step);
      }
    }
    starts[at + 1] = sources.length;
  }
  return { starts, sources: Uint32Array.from(sources), weights: Float32Array.from(weights) };
}

/**
 * Scales the width. In the result, colours are multiplied by their opacity. Otherwise, transparent pixels would darken
 * the edges.
 */
function scaleRows({ width, height, rgba }: Pixels, newWidth: number): Float32Array {
  const { starts, sources, weights } = shares(width, newWidth);
  const scaled = new Float32Array(newWidth * height * 4);
  let target = 0;
  for (let y = 0; y < height; y++) {
    const row = y * width * 4;
    for (let x = 0; x < newWidth; x++, target += 4) {
      let [red, green, blue, opacity] = [0, 0, 0, 0];
      const end = starts[x + 1] as number;
      for (let share = starts[x] as number; share < end; share++) {
        const source = row + (sources[share] as number) * 4;
        const weight = (weights[share] as number) * (rgba[source + 3] as number);
        red += (rgba[source] as number) * weight;
        green += (rgba[source + 1] as number) * weight;
        blue += (rgba[source + 2] as number) * weight;
        opacity += weight;
      }
      scaled[target] = red;
      scaled[target + 1] = green;
      scaled[target + 2] = blue;
      scaled[target + 3] = opacity;
    }
  }
  return scaled;
}

/** Averages pixels when scaling down, and interpolates when scaling up. */
export function scalePixels(pixels: Pixels, size: Size): Pixels {
  const rows = scaleRows(pixels, size.width);
  const { starts, sources, weights } = shares(pixels.height, size.height);
  const rowLength = size.width * 4;
  const rgba = Buffer.alloc(rowLength * size.height);
  const sum = new Float32Array(rowLength);
  for (let y = 0; y < size.height; y++) {
    sum.fill(0);
    for (let share = starts[y] as number; share < (starts[y + 1] as number); share++) {
      const row = (sources[share] as number) * rowLength;
      const weight = weights[share] as number;
      for (let at = 0; at < rowLength; at++) (sum[at] as number) += (rows[row + at] as number) * weight;
    }
    const target = y * rowLength;
    for (let at = 0; at < rowLength; at += 4) {
      const opacity = sum[at + 3] as number;
      if (opacity === 0) continue;
      rgba[target + at] = Math.round((sum[at] as number) / opacity);
      rgba[target + at + 1] = Math.round((sum[at + 1] as number) / opacity);
      rgba[target + at + 2] = Math.round((sum[at + 2] as number) / opacity);
      rgba[target + at + 3] = Math.round(opacity);
    }
  }
  return { ...size, rgba };
}
