import type { Rectangle, Size } from 'electron';

const overlap = (from: number, length: number, otherFrom: number, otherLength: number) =>
  Math.min(from + length, otherFrom + otherLength) - Math.max(from, otherFrom);

/** True when a part of the window that is at least as large as `grip` is visible, so that the user can drag it. */
export const isWithinReach = ({ x, y, width, height }: Rectangle, area: Rectangle, grip: Size): boolean =>
  overlap(x, width, area.x, area.width) >= grip.width && overlap(y, height, area.y, area.height) >= grip.height;
