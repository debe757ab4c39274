import { clamp } from '../../../common/clamp';
import { cutText } from '../../../common/cutText';
import { fillTemplate } from '../../../renderer/foundation/text/fillTemplate';
import { translator } from '../../../renderer/foundation/text/translator';
import { moveAnnotationHandle } from '../../draw/moveAnnotation';
import type { Annotation, Box, FontStyle, HandleName, LensShape, Point } from '../../model/annotation';
import { isLineKind, rotationOf } from '../../model/annotationBoxes';
import { defaultZoom } from '../../model/editorDefaults';
import { boxAround } from '../../model/geometry';

export type VideoAnnotationType =
  | 'rect'
  | 'circle'
  | 'arrow'
  | 'line'
  | 'doubleArrow'
  | 'freehand'
  | 'blur'
  | 'erase'
  | 'magnifier'
  | 'highlight'
  | 'step'
  | 'text';

/** An annotation on a video. Coordinates are in pixels of the element around the player. */
export interface VideoAnnotation extends Box {
  id: string;
  type: VideoAnnotationType;
  /** Seconds in the original video. The annotation is visible from `startTime` up to and including `endTime`. */
  startTime: number;
  endTime: number;
  /** Colour of a line, outline or border. Numbered discs, highlights and erased areas are filled with it. */
  color: string;
  strokeWidth: number;
  fontSize: number;
  rotation: number;
  variant?: 'pen' | 'highlight';
  points?: Point[];
  shape?: LensShape;
  zoom?: number;
  content?: string;
  fontColor?: string;
  fontFamily?: string;
  fontStyle?: FontStyle;
  fillColor?: string | null;
  fillOpacity?: number;
  stepNumber?: number;
}

/** A comment consists of two annotations, an arrow and a text. Returns the ID of the text. */
export const labelIdOf = (arrow: VideoAnnotation): string => `${arrow.id}-label`;

const WHITE = '#ffffff';

/**
 * Returns the same box with a positive width and height. A line that was drawn to the left or upwards has negative
 * ones.
 */
export const normalizeBox = ({ x, y, width, height }: Box): Box => ({
  x: width < 0 ? x + width : x,
  y: height < 0 ? y + height : y,
  width: Math.abs(width),
  height: Math.abs(height),
});

function textShape(record: VideoAnnotation, box: Box): Annotation {
  const { id, content = '', color, strokeWidth, fontSize, fontStyle, fontFamily, fillColor, fillOpacity = 1 } = record;
  return {
    id,
    kind: 'text',
    ...box,
    text: content,
    color: record.fontColor ?? color,
    fontSize,
    ...(fontStyle && fontStyle !== 'normal' && { fontStyle }),
    ...(fontFamily && { fontFamily }),
    // Text without a chosen fill gets a white background, so that it is readable in front of anything.
    fillColor: fillColor ?? WHITE,
    fillOpacity: fillColor ? fillOpacity : 1,
    borderColor: color,
    borderWidth: strokeWidth,
    rotation: record.rotation || 0,
  };
}

/**
 * Converts an annotation to shapes for drawing and hit tests. `sx` and `sy` scale the positions. Empty for a freehand
 * line with fewer than two points.
 */
export function annotationShapes(record: VideoAnnotation, sx: number, sy: number): Annotation[] {
  const { id, type, color, strokeWidth, fillColor, fillOpacity = 1, fontColor } = record;
  const rotation = record.rotation || 0;
  const scaled = ({ x, y }: Point): Point => ({ x: x * sx, y: y * sy });
  const positive = normalizeBox(record);
  const box: Box = { ...scaled(positive), width: positive.width * sx, height: positive.height * sy };
  switch (type) {
    case 'rect':
    case 'circle':
      return [{ id, kind: type, ...box, color, strokeWidth, ...(fillColor && { fillColor, fillOpacity }), rotation }];
    case 'arrow':
    case 'line':
    case 'doubleArrow': {
      const to = scaled({ x: record.x + record.width, y: record.y + record.height });
      return [{ id, kind: type, from: scaled(record), to, color, strokeWidth }];
    }
    case 'freehand': {
      const { points = [], variant = 'pen' } = record;
      return points.length < 2 ? [] : [{ id, kind: type, variant, points: points.map(scaled), color, strokeWidth }];
    }
    case 'blur':
      return [{ id, kind: type, ...box }];
    case 'erase':
    case 'highlight':
      return [{ id, kind: type, ...box, color }];
    case 'magnifier': {
      const { shape = 'circle', zoom = defaultZoom } = record;
      return [{ id, kind: type, ...box, shape, zoom, borderColor: color, borderWidth: strokeWidth, rotation }];
    }
    case 'step': {
      const centre = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
      const radius = Math.min(positive.width, positive.height) / 2;
      const number = record.stepNumber ?? 0;
      return [{ id, kind: type, ...centre, number, radius, color, ...(fontColor && { fontColor }) }];
    }
    case 'text':
      return [textShape(record, box)];
  }
}

const shift = (points: readonly Point[], dx: number, dy: number): Point[] =>
  points.map(({ x, y }) => ({ x: x + dx, y: y + dy }));

function boxOf(shape: Annotation): Box {
  if (isLineKind(shape)) {
    const { from, to } = shape;
    return { ...from, width: to.x - from.x, height: to.y - from.y };
  }
  if (shape.kind === 'freehand') return boxAround(shape.points);
  if (shape.kind !== 'step') return { x: shape.x, y: shape.y, width: shape.width, height: shape.height };
  const { x, y, radius } = shape;
  return { x: x - radius, y: y - radius, width: 2 * radius, height: 2 * radius };
}

/** Returns how far a range must move to fit between 0 and `room`. */
function shortfall(start: number, length: number, room: number): number {
  return clamp(start, 0, Math.max(0, room - length)) - start;
}

/**
 * Returns an annotation after one of its handles, except `rotate`, was dragged. Keeps it inside the bounds, if there
 * are any.
 */
export function transformAnnotation(
  record: VideoAnnotation,
  handle: HandleName,
  dx: number,
  dy: number,
  bounds: { width: number; height: number } | null = null,
): VideoAnnotation {
  const [shape] = annotationShapes(record, 1, 1);
  if (!shape) return record;
  const moved = moveAnnotationHandle(shape, handle, dx, dy);
  const box = boxOf(moved);
  if (bounds) {
    const { x, y, width, height } = normalizeBox(box);
    box.x += shortfall(x, width, bounds.width);
    box.y += shortfall(y, height, bounds.height);
  }
  const next: VideoAnnotation = { ...record, ...box, rotation: rotationOf(moved) || record.rotation };
  const { points } = record;
  return record.type === 'freehand' && points
    ? { ...next, points: shift(points, box.x - record.x, box.y - record.y) }
    : next;
}

/** Moves the annotations to the left by `dx` and upwards by `dy`. */
export function offsetAnnotations(records: readonly VideoAnnotation[], dx: number, dy: number): VideoAnnotation[] {
  return records.map((record) => {
    if (dx === 0 && dy === 0) return { ...record };
    const { points } = record;
    return { ...record, x: record.x - dx, y: record.y - dy, ...(points && { points: shift(points, -dx, -dy) }) };
  });
}

export const isVisibleAt = ({ startTime, endTime }: VideoAnnotation, time: number): boolean =>
  startTime <= time && time <= endTime;

const typeNames: Record<string, string> = {
  rect: 'clips_editor_tool_rect',
  circle: 'clips_editor_tool_circle',
  arrow: 'clips_editor_tool_arrow',
  line: 'clips_editor_tool_line',
  doubleArrow: 'clips_editor_tool_double_arrow',
  text: 'clips_editor_tool_text',
  freehand: 'clips_editor_tool_pen',
  highlight: 'clips_editor_tool_highlight',
  blur: 'clips_editor_tool_blur',
  erase: 'clips_editor_tool_eraser',
  magnifier: 'clips_editor_tool_magnify',
};

const LONGEST_LABEL = 24;

/** Name of the annotation in the list. A text is named after its first words. */
export function annotationLabel({ type, content, stepNumber }: VideoAnnotation): string {
  if (type === 'step') return fillTemplate('clips_editor_step_number', { number: stepNumber ?? '' }).trim();
  const words = type === 'text' ? (content ?? '').trim() : '';
  if (words.length > LONGEST_LABEL) return `${cutText(words, LONGEST_LABEL - 1)}…`;
  return words || translator.__(typeNames[type] ?? 'clips_editor_annotation');
}

export const replaceAnnotation = (records: VideoAnnotation[], next: VideoAnnotation) =>
  records.map((record) => (record.id === next.id ? next : record));
