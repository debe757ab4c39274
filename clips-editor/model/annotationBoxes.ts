import type {
  Annotation,
  Box,
  BoxHandle,
  LineAnnotation,
  MagnifierAnnotation,
  Point,
  ShapeAnnotation,
  TextAnnotation,
} from './annotation';
import { boxAround } from './geometry';
import { layoutText } from './layoutText';

export const isLineKind = (annotation: Annotation): annotation is LineAnnotation =>
  annotation.kind === 'line' || annotation.kind === 'arrow' || annotation.kind === 'doubleArrow';

const rotatable = ['rect', 'circle', 'magnifier', 'text'];
export const isRotatable = (
  annotation: Annotation,
): annotation is ShapeAnnotation | MagnifierAnnotation | TextAnnotation => rotatable.includes(annotation.kind);

export const rotationOf = (annotation: Annotation): number =>
  isRotatable(annotation) ? (annotation.rotation ?? 0) : 0;

/**
 * Returns the handles of a box. If they overlap because the box is small, a click selects the first match in this
 * order.
 */
export function handlePoints({ x, y, width, height }: Box): [BoxHandle, Point][] {
  const [middle, right] = [x + width / 2, x + width];
  const [centre, bottom] = [y + height / 2, y + height];
  return [
    ['nw', { x, y }],
    ['n', { x: middle, y }],
    ['ne', { x: right, y }],
    ['w', { x, y: centre }],
    ['e', { x: right, y: centre }],
    ['sw', { x, y: bottom }],
    ['s', { x: middle, y: bottom }],
    ['se', { x: right, y: bottom }],
  ];
}

export function boxFromPoints(one: Point, other: Point): Box {
  return boxAround([one, other]);
}

/**
 * Returns the box around an annotation, as if the annotation weren't rotated. `scale` is the number of canvas pixels
 * per display pixel.
 */
export function annotationBounds(annotation: Annotation, scale = 1): Box {
  if (isLineKind(annotation)) return boxFromPoints(annotation.from, annotation.to);
  if (annotation.kind === 'freehand') return boxAround(annotation.points);
  if (annotation.kind === 'step') {
    const radius = annotation.radius * scale;
    return { x: annotation.x - radius, y: annotation.y - radius, width: 2 * radius, height: 2 * radius };
  }
  const { x, y, width } = annotation;
  const height = annotation.kind === 'text' ? layoutText(annotation, scale).height : annotation.height;
  return { x, y, width, height };
}
