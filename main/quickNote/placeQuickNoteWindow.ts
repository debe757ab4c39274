import { type Point, type Rectangle, screen } from 'electron';
import { isWithinReach } from '../sideWindows/isWithinReach';

export const SMALLEST = { width: 300, height: 220 };
const USUAL = { width: 380, height: 320 };
const EDGE = 24;
/** Pixels of the window that must be visible on a display, so that the user can drag it. */
const GRIP = { width: 120, height: 60 };

interface Displays {
  workAreas: readonly Rectangle[];
  nearest: Rectangle;
}

/**
 * Returns the saved position if enough of the window would be visible there. Otherwise, returns the top right corner of
 * the display with the mouse pointer.
 */
export function placeQuickNoteWindow(saved: Rectangle | null, { workAreas, nearest }: Displays): Rectangle {
  if (saved) {
    const width = Math.max(saved.width, SMALLEST.width);
    const place = { ...saved, width, height: Math.max(saved.height, SMALLEST.height) };
    if (workAreas.some((area) => isWithinReach(place, area, GRIP))) return place;
  }
  return { x: nearest.x + nearest.width - USUAL.width - EDGE, y: nearest.y + EDGE, ...USUAL };
}

export function findQuickNoteBounds(saved: Rectangle | null): Rectangle {
  try {
    const workAreas = screen.getAllDisplays().map(({ workArea }) => workArea);
    const pointer: Point = screen.getCursorScreenPoint();
    return placeQuickNoteWindow(saved, { workAreas, nearest: screen.getDisplayNearestPoint(pointer).workArea });
  } catch {
    return { x: 80, y: 80, ...USUAL };
  }
}
