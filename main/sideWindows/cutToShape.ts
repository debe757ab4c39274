import type { BrowserWindow, Rectangle } from 'electron';
import { canUseTransparency } from '../screencapture/windows/canUseTransparency';

/** Returns a rectangle with rounded corners as a list of rows, in whole pixels. */
export function roundedRectangleRows(width: number, height: number, radius: number): Rectangle[] {
  const round = Math.floor(Math.min(radius, width / 2, height / 2));
  const rows = Array.from({ length: round }, (_, y) => {
    // Rounds up, because half-transparent pixels at the edge would be mixed with black.
    const inset = Math.ceil(round - Math.sqrt(round ** 2 - (round - y - 0.5) ** 2));
    return { x: inset, y, width: width - 2 * inset, height: 1 };
  });
  const middle = { x: 0, y: round, width, height: height - 2 * round };
  const below = rows.map((row) => ({ ...row, y: height - 1 - row.y }));
  return [...rows, middle, ...below].filter((row) => row.width > 0 && row.height > 0);
}

/** Returns the four sides of a frame as rectangles, without the area inside the frame. */
function frameSides(width: number, height: number, border: number): Rectangle[] {
  return [
    { x: 0, y: 0, width, height: border },
    { x: 0, y: height - border, width, height: border },
    { x: 0, y: border, width: border, height: height - 2 * border },
    { x: width - border, y: border, width: border, height: height - 2 * border },
  ];
}

/**
 * Cuts the corners and the margin off a window on systems without transparent windows, where these parts would be
 * black.
 */
export function roundWindowCorners(win: BrowserWindow, radius: number, margin = 0): void {
  if (canUseTransparency()) return;
  const { width, height } = win.getContentBounds();
  const rows = roundedRectangleRows(width - 2 * margin, height - 2 * margin, radius);
  win.setShape(rows.map((row) => ({ ...row, x: row.x + margin, y: row.y + margin })));
}

export function cutToFrame(win: BrowserWindow, border: number): void {
  if (canUseTransparency()) return;
  const { width, height } = win.getContentBounds();
  win.setShape(frameSides(width, height, border));
}
