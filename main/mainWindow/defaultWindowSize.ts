import type { Size } from 'electron';

const MINIMUM_SIZE: Size = { width: 800, height: 550 };

const within = (size: Size, area: Size): Size => ({
  width: Math.min(size.width, area.width),
  height: Math.min(size.height, area.height),
});

/** An enlarged display may have less room than that: what lies below its edge can't be reached. */
export const leastWindowSize = (workAreas: readonly Size[]): Size =>
  workAreas.filter(isKnown).reduce(within, MINIMUM_SIZE);

const isKnown = ({ width, height }: Size): boolean => width > 0 && height > 0;

/** Nine tenths of the primary display; null when the display tells no size. */
export function defaultWindowSize(workArea: Size): Size | null {
  if (!isKnown(workArea)) return null;
  const size = {
    width: Math.max(MINIMUM_SIZE.width, Math.round(workArea.width * 0.9)),
    height: Math.max(MINIMUM_SIZE.height, Math.round(workArea.height * 0.9)),
  };
  return within(size, workArea);
}
