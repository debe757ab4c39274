interface Size {
  width: number;
  height: number;
}

const USUAL_SIDE = 250;

/** Returns the side length of the square crop area in pixels. 0 for an empty image. */
export const cropSideFor = ({ width, height }: Size): number =>
  Math.max(0, Math.min(USUAL_SIDE, Math.floor(width), Math.floor(height)));
