import type { Rectangle } from 'electron';

const GAP = 8;

const overlap = (a: Rectangle, b: Rectangle): boolean =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;

/**
 * Returns the free position in `area` that is nearest to `wanted`, so that the window covers none of the `others`.
 * Returns `wanted` if there is no free position.
 */
export function findFreePosition(wanted: Rectangle, others: readonly Rectangle[], area: Rectangle): Rectangle {
  const isFree = (place: Rectangle) => !others.some((other) => overlap(place, other));
  if (isFree(wanted)) return wanted;
  const { width, height } = wanted;
  const columns = [wanted.x, ...others.flatMap((other) => [other.x - GAP - width, other.x + other.width + GAP])];
  const rows = [wanted.y, ...others.flatMap((other) => [other.y - GAP - height, other.y + other.height + GAP])];
  const isInside = ({ x, y }: Rectangle) =>
    x >= area.x && y >= area.y && x + width <= area.x + area.width && y + height <= area.y + area.height;
  const distance = ({ x, y }: Rectangle) => Math.abs(x - wanted.x) + Math.abs(y - wanted.y);
  const places = columns.flatMap((x) => rows.map((y) => ({ x, y, width, height })));
  const [nearest] = places
    .filter((place) => isInside(place) && isFree(place))
    .sort((a, b) => distance(a) - distance(b));
  return nearest ?? wanted;
}
