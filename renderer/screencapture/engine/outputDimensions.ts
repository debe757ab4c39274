import type { Size } from '../captureSizes';

const even = (side: number) => Math.max(2, 2 * Math.round(side / 2));

/**
 * Returns the size of a recording that fits into `box`, without enlarging the recording. Both sides are even numbers,
 * because the video formats require that.
 */
export function outputDimensions({ width, height }: Size, box?: Size): Size {
  const fit = box && width >= 1 && height >= 1 ? Math.min(box.width / width, box.height / height, 1) : 1;
  return { width: even(width * fit), height: even(height * fit) };
}
