import { type Size, screen } from 'electron';

/** Pixels that the system's title bar needs. They aren't part of the window's content. */
const TITLE_BAR = 40;

/**
 * Limits the size to the display with the mouse pointer. Otherwise, the lower part of the window could lie outside the
 * screen.
 */
export function withinDisplay({ width, height }: Size): Size {
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  return { width: Math.min(width, workArea.width), height: Math.min(height, workArea.height - TITLE_BAR) };
}
