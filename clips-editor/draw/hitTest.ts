import type { Annotation, Box, HandleName, LineAnnotation, Point } from '../model/annotation';
import { annotationBounds, handlePoints, isLineKind, isRotatable, rotationOf } from '../model/annotationBoxes';
import { boxAround, centreOf, cornersOf, distance, growBox, pointInBox, rotatePoint } from '../model/geometry';
import { cursorOfHandle } from '../model/options';

function hitTestLine(point: Point, { from, to }: LineAnnotation, tolerance: number): HandleName {
  if (distance(point, from) <= tolerance) return 'tail';
  if (distance(point, to) <= tolerance) return 'head';
  const length = distance(from, to);
  if (length < 1) return 'none';
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const along = (point.x - from.x) * dx + (point.y - from.y) * dy;
  const aside = Math.abs((point.x - from.x) * dy - (point.y - from.y) * dx) / length;
  return aside <= tolerance && along >= 0 && along <= length ** 2 ? 'move' : 'none';
}

/**
 * Rotates a point back around the centre of the box. The point can then be compared with the box as if the box weren't
 * rotated.
 */
const unrotate = (point: Point, annotation: Annotation, bounds: Box): Point =>
  rotatePoint(point, centreOf(bounds), -rotationOf(annotation));

/**
 * Returns the handle of an annotation at a point. Ignores the rotation handle if `rotateOffset` isn't set. `scale` is
 * the number of canvas pixels per display pixel.
 */
export function hitTestAnnotation(
  point: Point,
  annotation: Annotation,
  tolerance: number,
  rotateOffset?: number | null,
  scale = 1,
): HandleName {
  if (isLineKind(annotation)) return hitTestLine(point, annotation, tolerance);
  const bounds = annotationBounds(annotation, scale);
  if (annotation.kind === 'freehand') return pointInBox(point, bounds) ? 'move' : 'none';
  const place = unrotate(point, annotation, bounds);
  if (rotateOffset != null && isRotatable(annotation)) {
    const knob = { x: centreOf(bounds).x, y: bounds.y - rotateOffset };
    if (distance(place, knob) <= tolerance) return 'rotate';
  }
  const handle = handlePoints(bounds).find(([, at]) => distance(place, at) <= tolerance);
  if (handle) return handle[0];
  return pointInBox(place, bounds) ? 'move' : 'none';
}

/**
 * Like `hitTestAnnotation`, but ignores the inside of an unfilled shape, so that the user can start a new shape there.
 */
export function pickAnnotationHandle(point: Point, annotation: Annotation, tolerance: number, scale = 1): HandleName {
  const handle = hitTestAnnotation(point, annotation, tolerance, null, scale);
  const isFrame = (annotation.kind === 'rect' || annotation.kind === 'circle') && !annotation.fillColor;
  if (handle !== 'move' || !isFrame) return handle;
  const { x, y } = unrotate(point, annotation, annotation);
  const inner = growBox(annotation, -tolerance);
  const isInside = x > inner.x && x < inner.x + inner.width && y > inner.y && y < inner.y + inner.height;
  return isInside ? 'none' : 'move';
}

export function cursorAt(
  point: Point,
  annotations: readonly Annotation[],
  selectedId: string | null,
  tolerance: number,
  rotateOffset: number,
  scale = 1,
): string {
  const selected = annotations.find(({ id }) => id === selectedId);
  const handle = selected ? hitTestAnnotation(point, selected, tolerance, rotateOffset, scale) : 'none';
  if (handle !== 'none') return cursorOfHandle(handle);
  const isOver = annotations.some((one) => hitTestAnnotation(point, one, tolerance, null, scale) !== 'none');
  return isOver ? 'move' : 'crosshair';
}

export function selectionBounds(annotations: readonly Annotation[], scale = 1): Box | null {
  if (annotations.length === 0) return null;
  return boxAround(annotations.flatMap((annotation) => cornersOf(annotationBounds(annotation, scale))));
}
