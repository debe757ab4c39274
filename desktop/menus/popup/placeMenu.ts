import type { Point, Rectangle, Size } from 'electron';

const between = (value: number, lowest: number, highest: number) => Math.max(Math.min(value, highest), lowest);

/** In pixels. A submenu overlaps the edge of its parent menu by this width. */
const OVERLAP = 3;
const PADDING = 5;

/**
 * Places a menu below the given point, or above the point if there is no room below. The menu always stays inside the
 * display.
 */
export function placeAt({ x, y }: Point, size: Size, area: Rectangle): Rectangle {
  const height = Math.min(size.height, area.height);
  const [right, bottom] = [area.x + area.width, area.y + area.height];
  const fitsBelow = y + height <= bottom;
  const fitsAbove = y - height >= area.y;
  return {
    x: between(x, area.x, right - size.width),
    y: !fitsBelow && fitsAbove ? y - height : between(y, area.y, bottom - height),
    width: size.width,
    height,
  };
}

/** Places a submenu to the right of its item, or to the left if there is no room. */
export function placeBeside(item: Rectangle, size: Size, area: Rectangle): Rectangle {
  const height = Math.min(size.height, area.height);
  const right = item.x + item.width - OVERLAP;
  const left = item.x - size.width + OVERLAP;
  const fitsRight = right + size.width <= area.x + area.width;
  return {
    x: fitsRight || left < area.x ? between(right, area.x, area.x + area.width - size.width) : left,
    y: between(item.y - PADDING, area.y, area.y + area.height - height),
    width: size.width,
    height,
  };
}
