import type { Area } from '../../common/captureRecords';

/** Coordinates are in pixels of the canvas on which the annotation is drawn. */
export interface Point {
  x: number;
  y: number;
}

export type Box = Area;

/**
 * Stroke widths, font sizes and the radii of numbered discs are in display pixels, so that they look the same at any
 * image resolution.
 */
interface Stroked {
  color: string;
  strokeWidth: number;
}

interface Filled {
  fillColor?: string;
  /** Used only with `fillColor`. The default is 1. */
  fillOpacity?: number;
}

interface Rotated {
  /** Degrees clockwise, at least 0 and less than 360. */
  rotation?: number;
}

export type FontStyle = 'normal' | 'bold' | 'italic' | 'boldItalic';
export type LensShape = 'circle' | 'rect';
type LineKind = 'line' | 'arrow' | 'doubleArrow';

export interface LineAnnotation extends Stroked {
  id: string;
  kind: LineKind;
  from: Point;
  /** For an `arrow`, the end with the arrowhead. */
  to: Point;
}

export interface ShapeAnnotation extends Box, Stroked, Filled, Rotated {
  id: string;
  kind: 'rect' | 'circle';
}

export interface FreehandAnnotation extends Stroked {
  id: string;
  kind: 'freehand';
  variant: 'pen' | 'highlight';
  points: Point[];
}

interface BlurAnnotation extends Box {
  id: string;
  kind: 'blur';
}

interface CoverAnnotation extends Box {
  id: string;
  kind: 'erase' | 'highlight';
  color: string;
}

export interface MagnifierAnnotation extends Box, Rotated {
  id: string;
  kind: 'magnifier';
  shape: LensShape;
  zoom: number;
  borderColor: string;
  borderWidth: number;
}

export interface TextAnnotation extends Box, Filled, Rotated {
  id: string;
  kind: 'text';
  text: string;
  color: string;
  fontSize: number;
  /** Absent for normal text. */
  fontStyle?: Exclude<FontStyle, 'normal'>;
  /** Absent for the default font. */
  fontFamily?: string;
  /** Absent for no border. */
  borderColor?: string;
  borderWidth?: number;
}

export interface StepAnnotation extends Point {
  id: string;
  kind: 'step';
  number: number;
  radius: number;
  /** Colour of the disc behind the number. */
  color: string;
  /** Colour of the number. The default is white. */
  fontColor?: string;
}

export type Annotation =
  | LineAnnotation
  | ShapeAnnotation
  | FreehandAnnotation
  | BlurAnnotation
  | CoverAnnotation
  | MagnifierAnnotation
  | TextAnnotation
  | StepAnnotation;

export type AnnotationKind = Annotation['kind'];

interface CropOp {
  type: 'crop';
  id: string;
  rect: Box;
}

/** An annotation or a crop. In a list, later annotations are on top. An image has at most one crop. */
export type AnnotationOp = { type: 'annotation'; annotation: Annotation } | CropOp;

export type BoxHandle = 'nw' | 'n' | 'ne' | 'w' | 'e' | 'sw' | 's' | 'se';
export type HandleName = BoxHandle | 'tail' | 'head' | 'rotate' | 'move' | 'none';
