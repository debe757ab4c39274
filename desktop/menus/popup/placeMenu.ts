import type { Point, Rectangle, Size } from 'electron';

const between = (value: number, lowest: number, highest: number) => Math.max(Math.min(value, highest), lowest);

/** Submenus lie over the edge of their parent a little, with their first item beside the one that opened them. */
const OVERLAP = 3;
const PADDING = 5;

/** A menu keeps within the display: beside the point, above it when there is no room below, else as near as it fits. */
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

/** To the right of the item that opens it, or to the left where there is more room. */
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
