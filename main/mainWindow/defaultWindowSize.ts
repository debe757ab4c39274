import type { Size } from 'electron';

const MINIMUM_SIZE: Size = { width: 800, height: 550 };

const within = (size: Size, area: Size): Size => ({
  width: Math.min(size.width, area.width),
  height: Math.min(size.height, area.height),
});

/**
 * Returns the minimum size of the main window. On a small display, it is reduced so that the whole window is visible.
 */
export const minimumWindowSize = (workAreas: readonly Size[]): Size =>
  workAreas.filter(isKnown).reduce(within, MINIMUM_SIZE);

const isKnown = ({ width, height }: Size): boolean => width > 0 && height > 0;

/**
 * Returns 90% of the work area, but at least the minimum size if it fits. Null when the size of the work area is
 * unknown.
 */
export function defaultWindowSize(workArea: Size): Size | null {
  if (!isKnown(workArea)) return null;
  const size = {
    width: Math.max(MINIMUM_SIZE.width, Math.round(workArea.width * 0.9)),
    height: Math.max(MINIMUM_SIZE.height, Math.round(workArea.height * 0.9)),
  };
  return within(size, workArea);
}
