import { isValidAnnotationOp } from './annotationMarks';
import { isPlainObject } from './isRecord';

/**
 * An annotations file keeps a screenshot editable. It contains the original image and the annotations. It is saved next
 * to the screenshot, and uploaded to the library with it.
 */
export const ANNOTATIONS_FORMAT = 'vuzirodez-desktop/annotations';
/** Appended to the full file name of the capture, for example Image.png.annotations.json. */
const ANNOTATIONS_SUFFIX = '.annotations.json';
const VERSION = 1;
const UNKNOWN_TIME = new Date(0).toISOString();

interface CropOp {
  type: 'crop';
  id: string;
  /** In pixels of the image. */
  rect: { x: number; y: number; width: number; height: number };
}

interface AnnotationOp {
  type: 'annotation';
  /** Each `kind` has additional fields. */
  annotation: { id: string; kind: string; [member: string]: unknown };
}

type AnnotationsOp = CropOp | AnnotationOp;

export interface AnnotationsSidecar {
  format: typeof ANNOTATIONS_FORMAT;
  version: typeof VERSION;
  /** ISO 8601. */
  createdAt: string;
  /** Size of the original image. */
  image: { width: number; height: number; scaleFactor?: number };
  original: { dataUrl: string };
  /** In the order in which they were applied. */
  ops: AnnotationsOp[];
}

const isWholeSize = (value: unknown): value is number => Number.isInteger(value) && (value as number) > 0;

/** Reads an annotations file without checking the annotations in `ops`. Null when the file is invalid. */
function readRecord(value: unknown): AnnotationsSidecar | null {
  if (!isPlainObject(value) || value.format !== ANNOTATIONS_FORMAT || value.version !== VERSION) return null;
  const { original, image, ops, createdAt } = value;
  if (!isPlainObject(original) || typeof original.dataUrl !== 'string') return null;
  if (!original.dataUrl.startsWith('data:image/')) return null;
  if (!isPlainObject(image) || !isWholeSize(image.width) || !isWholeSize(image.height)) return null;
  if (!Array.isArray(ops)) return null;
  const { width, height, scaleFactor } = image;
  const hasScale = Number.isFinite(scaleFactor) && (scaleFactor as number) > 0;
  return {
    format: ANNOTATIONS_FORMAT,
    version: VERSION,
    createdAt: typeof createdAt === 'string' ? createdAt : UNKNOWN_TIME,
    image: { width, height, ...(hasScale && { scaleFactor: scaleFactor as number }) },
    original: { dataUrl: original.dataUrl },
    ops,
  };
}

export const isAnnotationsRecord = (value: unknown): boolean => readRecord(value) !== null;

/**
 * Returns null even if only one annotation is invalid, because that annotation may hide something private in the image.
 */
export function readAnnotationsRecord(value: unknown): AnnotationsSidecar | null {
  const record = readRecord(value);
  return record?.ops.every(isValidAnnotationOp) ? record : null;
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

export const parseAnnotationsSidecar = (text: string): AnnotationsSidecar | null => readAnnotationsRecord(parse(text));

/**
 * Returns the time at which the annotations were saved, even if this version can't draw some of them. Null when the
 * text isn't an annotations file.
 */
export const annotationsSavedAt = (text: string): string | null => readRecord(parse(text))?.createdAt ?? null;

/** True when the file is valid, except that it contains an annotation that this version can't draw. */
export function hasUnreadableAnnotations(text: string): boolean {
  const value = parse(text);
  return isAnnotationsRecord(value) && readAnnotationsRecord(value) === null;
}

export function serializeAnnotations(record: object): string {
  return JSON.stringify(record);
}

export function annotationsPathFor(capturePath: string): string {
  return capturePath + ANNOTATIONS_SUFFIX;
}
