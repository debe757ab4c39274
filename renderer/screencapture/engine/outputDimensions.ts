import type { Size } from '../captureSizes';

const even = (side: number) => Math.max(2, 2 * Math.round(side / 2));

/**
 * Returns the size of a recording. It fits into the box, is never scaled up, and has even sides, which the video
 * formats require.
 */
export function outputDimensions({ width, height }: Size, box?: Size): Size {
  const fit = box && width >= 1 && height >= 1 ? Math.min(box.width / width, box.height / height, 1) : 1;
  return { width: even(width * fit), height: even(height * fit) };
}
