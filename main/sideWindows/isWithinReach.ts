import type { Rectangle, Size } from 'electron';

const overlap = (from: number, length: number, otherFrom: number, otherLength: number) =>
  Math.min(from + length, otherFrom + otherLength) - Math.max(from, otherFrom);

/** Whether so much of a window (`grip`) lies in an area of the screen that a person can get hold of it. */
export const isWithinReach = ({ x, y, width, height }: Rectangle, area: Rectangle, grip: Size): boolean =>
  overlap(x, width, area.x, area.width) >= grip.width && overlap(y, height, area.y, area.height) >= grip.height;
