import { type Point, type Size, screen } from 'electron';

/** Height that is left free for the system's title bar, in pixels. */
const TITLE_BAR = 40;

/**
 * Limits the size of a window, so that the whole window is visible. `corner` is its top left corner. By default, the
 * window can fill the display with the mouse pointer.
 */
export function withinDisplay({ width, height }: Size, corner?: Point): Size {
  const { workArea } = screen.getDisplayNearestPoint(corner ?? screen.getCursorScreenPoint());
  const { x, y } = corner ?? workArea;
  return {
    width: Math.min(width, workArea.x + workArea.width - x),
    height: Math.min(height, workArea.y + workArea.height - y - TITLE_BAR),
  };
}
