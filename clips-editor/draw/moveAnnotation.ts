import type { Annotation, Box, HandleName, Point, StepAnnotation } from '../model/annotation';
import { annotationBounds, isLineKind } from '../model/annotationBoxes';
import { smallestSide, smallestStepRadius } from '../model/editorDefaults';

/** Moves the edges that the handle belongs to. The opposite edges stay in place, even at the minimum size. */
export function resizeBox(box: Box, handle: HandleName, dx: number, dy: number, smallest = smallestSide): Box {
  const [isWest, isNorth] = [/w$/.test(handle), handle.startsWith('n')];
  const [isEast, isSouth] = [/e$/.test(handle), handle.startsWith('s')];
  const side = (length: number, before: boolean, after: boolean, by: number) =>
    Math.max(smallest, length + (after ? by : 0) - (before ? by : 0));
  const width = side(box.width, isWest, isEast, dx);
  const height = side(box.height, isNorth, isSouth, dy);
  return {
    x: isWest ? box.x + box.width - width : box.x,
    y: isNorth ? box.y + box.height - height : box.y,
    width,
    height,
  };
}

function resizeStep(step: StepAnnotation, handle: HandleName, dx: number, dy: number, scale: number): StepAnnotation {
  const shares: Record<string, number> = { e: dx, w: -dx, s: dy, n: -dy };
  const pulls = [...handle].map((letter) => shares[letter] ?? 0);
  const growth = pulls.reduce((sum, pull) => sum + pull, 0) / pulls.length / scale;
  return { ...step, radius: Math.max(smallestStepRadius, step.radius + growth) };
}

/**
 * Returns the annotation after one of its handles, except `rotate`, was dragged. `scale` is the number of canvas pixels
 * per display pixel.
 */
export function moveAnnotationHandle<Kind extends Annotation>(
  annotation: Kind,
  handle: HandleName,
  dx: number,
  dy: number,
  scale?: number,
): Kind;
export function moveAnnotationHandle(
  annotation: Annotation,
  handle: HandleName,
  dx: number,
  dy: number,
  scale = 1,
): Annotation {
  if (handle === 'none') return annotation;
  const moved = ({ x, y }: Point): Point => ({ x: x + dx, y: y + dy });
  if (isLineKind(annotation)) {
    const { from, to } = annotation;
    return {
      ...annotation,
      from: handle === 'head' ? from : moved(from),
      to: handle === 'tail' ? to : moved(to),
    };
  }
  if (annotation.kind === 'freehand') return { ...annotation, points: annotation.points.map(moved) };
  if (handle === 'move') return { ...annotation, ...moved(annotation) };
  if (annotation.kind === 'step') return resizeStep(annotation, handle, dx, dy, scale);
  // A text can be higher than its box. So a drag that changes the height starts from the height of the text.
  const box = /[ns]/.test(handle) ? annotationBounds(annotation, scale) : annotation;
  return { ...annotation, ...resizeBox(box, handle, dx, dy) };
}

export const moveAnnotation = <Kind extends Annotation>(annotation: Kind, dx: number, dy: number): Kind =>
  moveAnnotationHandle(annotation, 'move', dx, dy);

/** Returns the new rotation during a drag. All angles are in degrees, as returned by `pointerAngle`. */
export const rotateByDrag = (rotation: number, startAngle: number, angle: number): number =>
  (((rotation + angle - startAngle) % 360) + 360) % 360;
