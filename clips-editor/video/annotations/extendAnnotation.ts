import type { Point } from '../../model/annotation';
import { smallestTextBox } from '../../model/editorDefaults';
import { boxAround } from '../../model/geometry';
import { isLargeEnough } from '../../model/newShapes';
import { normalizeBox, type VideoAnnotation } from './videoAnnotations';

const lineTypes = ['arrow', 'line', 'doubleArrow'];

/** Returns the final annotation after the user has drawn it. Null when it is too small to keep. */
export function finished(record: VideoAnnotation): VideoAnnotation | null {
  const [width, height] = [Math.abs(record.width), Math.abs(record.height)];
  if (record.type === 'freehand') return (record.points?.length ?? 0) >= 2 ? record : null;
  if (record.type === 'text') {
    const isDrawn = width >= smallestTextBox.width / 2 && height >= smallestTextBox.height / 2;
    return isDrawn ? { ...record, ...normalizeBox(record) } : null;
  }
  // An exactly horizontal or vertical line has no height or no width. So only the larger of the two decides whether the
  // line is too small.
  if (lineTypes.includes(record.type))
    return isLargeEnough(Math.max(width, height), Math.max(width, height)) ? record : null;
  return isLargeEnough(width, height) ? record : null;
}

/** Returns the annotation being drawn, extended to the latest position of the pointer. */
export function extendAnnotation(record: VideoAnnotation, start: Point, points: readonly Point[]): VideoAnnotation {
  const end = points.at(-1) ?? start;
  if (record.type === 'freehand') {
    const all = [...(record.points ?? []), ...points];
    const { width, height, ...corner } = boxAround(all);
    return { ...record, ...corner, width: Math.max(1, width), height: Math.max(1, height), points: all };
  }
  const size = { width: end.x - start.x, height: end.y - start.y };
  if (lineTypes.includes(record.type)) return { ...record, ...start, ...size };
  return { ...record, ...normalizeBox({ ...start, ...size }) };
}
