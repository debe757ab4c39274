import type { Area } from '../../common/captureRecords';

/** Coordinates are pixels of the canvas that is drawn on. */
export interface Point {
  x: number;
  y: number;
}

export type Box = Area;

/** Strokes, fonts and step discs have display pixels: they look alike on screen whatever the picture's resolution. */
interface Stroked {
  color: string;
  strokeWidth: number;
}

interface Filled {
  fillColor?: string;
  /** Only with a fill; 1 when absent. */
  fillOpacity?: number;
}

interface Rotated {
  /** Degrees clockwise, from 0 up to 360. */
  rotation?: number;
}

export type FontStyle = 'normal' | 'bold' | 'italic' | 'boldItalic';
export type LensShape = 'circle' | 'rect';
type LineKind = 'line' | 'arrow' | 'doubleArrow';

export interface LineAnnotation extends Stroked {
  id: string;
  kind: LineKind;
  from: Point;
  /** An arrow's head is here. */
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
  /** Of the letters. */
  color: string;
  fontSize: number;
  /** Absent for normal letters. */
  fontStyle?: Exclude<FontStyle, 'normal'>;
  /** Absent for the default family. */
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
  /** Of the disc. */
  color: string;
  /** Of the digits; white when absent. */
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

/** One entry of a picture's document. Later ones lie on top; there is at most one crop. */
export type AnnotationOp = { type: 'annotation'; annotation: Annotation } | CropOp;

export type BoxHandle = 'nw' | 'n' | 'ne' | 'w' | 'e' | 'sw' | 's' | 'se';
export type HandleName = BoxHandle | 'tail' | 'head' | 'rotate' | 'move' | 'none';
