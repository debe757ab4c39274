interface Size {
  width: number;
  height: number;
}

const USUAL_SIDE = 250;

/** Returns the side length of the square crop area in pixels. 0 for an empty image. */
export const cropSideFor = ({ width, height }: Size): number =>
  Math.max(0, Math.min(USUAL_SIDE, Math.floor(width), Math.floor(height)));

/**
 * Returns the side length of the saved photo in pixels. `shown` is the side of the crop area on the screen, and
 * `original` is its side in the image. A tall or wide image is shown small, but the saved photo must still be sharp.
 */
export const photoSideFor = (shown: number, original: number): number =>
  Math.max(shown, Math.min(USUAL_SIDE, Math.floor(original)));
