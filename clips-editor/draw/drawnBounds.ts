/*
 * Estimates the area an annotation paints. The model box is rotated about its own centre, enclosed
 * in an upright box and grown by a margin for strokes and arrowheads. `drawScene` relies on the
 * result to choose what to clear and redraw, so a box that is too small would leave stale pixels.
 */
import type { Annotation, Box } from '../model/annotation';
import { annotationBounds, rotationOf } from '../model/annotationBoxes';
import { defaultStrokeWidth } from '../model/editorDefaults';
import { boxAround, centreOf, cornersOf, growBox, rotatePoint } from '../model/geometry';
import { arrowHeadLength } from './drawAnnotation';

function reachBeyondBounds(annotation: Annotation, scale: number): number {
  if (annotation.kind === 'arrow' || annotation.kind === 'doubleArrow') {
    const width = annotation.strokeWidth * scale;
    return arrowHeadLength(width) + width;
  }
  // A stroke of 4 at scale 2 gives 4 * 2 * 2 = 16, and `drawnBounds` adds 2 more.
  if ('strokeWidth' in annotation) return annotation.strokeWidth * scale * 2;
  return ('borderWidth' in annotation ? (annotation.borderWidth ?? defaultStrokeWidth) : defaultStrokeWidth) * scale;
}

/** Returns a box around everything that an annotation draws, with a small margin. */
export function drawnBounds(annotation: Annotation, scale: number): Box {
  const bounds = annotationBounds(annotation, scale);
  const rotation = rotationOf(annotation);
  const centre = centreOf(bounds);
  const outline = rotation
    ? boxAround(cornersOf(bounds).map((corner) => rotatePoint(corner, centre, rotation)))
    : bounds;
  return growBox(outline, reachBeyondBounds(annotation, scale) + 2);
}
