import type { Size } from 'electron';

export const MINIMUM_SIZE: Size = { width: 800, height: 550 };

/** Nine tenths of the primary display; null when the display tells no size. */
export function defaultWindowSize(workArea: Size): Size | null {
  if (!(workArea.width > 0 && workArea.height > 0)) return null;
  return {
    width: Math.max(MINIMUM_SIZE.width, Math.round(workArea.width * 0.9)),
    height: Math.max(MINIMUM_SIZE.height, Math.round(workArea.height * 0.9)),
  };
}
