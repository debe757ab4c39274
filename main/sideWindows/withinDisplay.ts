import { type Size, screen } from 'electron';

/** Height of the system's title bar, which isn't part of the window's content. */
const TITLE_BAR = 40;

/**
 * Limits the size to the display with the mouse pointer. Otherwise, the lower part of the window could lie outside the
 * screen.
 */
export function withinDisplay({ width, height }: Size): Size {
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  return { width: Math.min(width, workArea.width), height: Math.min(height, workArea.height - TITLE_BAR) };
}
