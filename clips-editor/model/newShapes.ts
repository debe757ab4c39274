import type { Box, FontStyle, LineAnnotation, Point, TextAnnotation } from './annotation';
import { defaultFontFamily } from './editorDefaults';
import { distance } from './geometry';

let count = 0;
/** Returns a new ID. It also differs from the IDs of annotations that were saved earlier. */
export const newAnnotationId = (): string => `${Date.now().toString(36)}-${++count}`;

const SHORTEST_LINE = 2;
export const isLongEnough = (from: Point, to: Point): boolean => distance(from, to) >= SHORTEST_LINE;

/** Minimum width and height of a new shape, in canvas pixels. Smaller shapes are dropped. */
const SMALLEST_SHAPE = 4;
export const isLargeEnough = (width: number, height: number): boolean =>
  width >= SMALLEST_SHAPE && height >= SMALLEST_SHAPE;

export interface LineStyle {
  color: string;
  strokeWidth: number;
}

export function newArrow(from: Point, to: Point, { color, strokeWidth }: LineStyle): LineAnnotation | null {
  return isLongEnough(from, to) ? { id: newAnnotationId(), kind: 'arrow', from, to, color, strokeWidth } : null;
}

interface TextStyle {
  color: string;
  fontSize: number;
  fontStyle?: FontStyle;
  fontFamily?: string;
  fillColor?: string | null;
  fillOpacity?: number;
  borderColor?: string;
  borderWidth?: number;
}

/** Creates a text annotation. Properties with default values are omitted. */
export function newTextBox({ x, y, width, height }: Box, text: string, style: TextStyle): TextAnnotation {
  const { color, fontSize, fontStyle, fontFamily, fillColor, fillOpacity, borderColor, borderWidth } = style;
  return {
    id: newAnnotationId(),
    kind: 'text',
    x,
    y,
    width,
    height,
    text,
    color,
    fontSize,
    ...(fontStyle && fontStyle !== 'normal' && { fontStyle }),
    ...(fontFamily && fontFamily !== defaultFontFamily && { fontFamily }),
    ...(fillColor && { fillColor, ...(fillOpacity !== undefined && { fillOpacity }) }),
    ...(borderColor && { borderColor, ...(borderWidth !== undefined && { borderWidth }) }),
  };
}

interface Size {
  width: number;
  height: number;
}

/**
 * Places a comment's label at the tail of its arrow. If a part of the label would be outside the image or video, moves
 * the label inside.
 */
export function placeCommentLabel(from: Point, to: Point, { width, height }: Size, area: Size): Box {
  const length = distance(from, to) || 1;
  const [dx, dy] = [(from.x - to.x) / length, (from.y - to.y) / length];
  // Distance from the label's centre to its edge, in the direction of the arrow.
  const reach = Math.min(width / 2 / Math.abs(dx || 1e-9), height / 2 / Math.abs(dy || 1e-9));
  const [left, top] = [from.x + dx * reach - width / 2, from.y + dy * reach - height / 2];
  return {
    x: Math.max(0, Math.min(left, area.width - width)),
    y: Math.max(0, Math.min(top, area.height - height)),
    width,
    height,
  };
}
