interface Size {
  width: number;
  height: number;
}

const USUAL_SIDE = 250;

/** The side of the square that is cut out of a picture as it is shown; 0 for a picture that shows nothing. */
export const cropSideFor = ({ width, height }: Size): number =>
  Math.max(0, Math.min(USUAL_SIDE, Math.floor(width), Math.floor(height)));
