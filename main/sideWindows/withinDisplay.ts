import { type Size, screen } from 'electron';

/** Height that is left free for the system's title bar, in pixels. */
const TITLE_BAR = 40;

/** Limits the size of a window to the display with the mouse pointer, so that the whole window is visible. */
export function withinDisplay({ width, height }: Size): Size {
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  return { width: Math.min(width, workArea.width), height: Math.min(height, workArea.height - TITLE_BAR) };
}
