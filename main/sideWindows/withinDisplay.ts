import { type Size, screen } from 'electron';

/** What a system's own title bar takes beside a window's content. */
const TITLE_BAR = 40;

/** An enlarged display has less room than many a window wants: what lies below its edge can't be reached. */
export function withinDisplay({ width, height }: Size): Size {
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  return { width: Math.min(width, workArea.width), height: Math.min(height, workArea.height - TITLE_BAR) };
}
