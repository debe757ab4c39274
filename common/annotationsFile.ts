import { isPlainObject } from './isRecord';
/**
 * The annotations file keeps a marked-up capture editable: the picture as it was taken, and what was drawn on it. It lies
 * beside the capture and travels with it to the company's library.
 */
export const ANNOTATIONS_FORMAT = 'vuzirodez-desktop/annotations';
/** Stands after the capture's whole path, extension included. */
const ANNOTATIONS_SUFFIX = '.annotations.json';
const VERSION = 1;
const UNKNOWN_TIME = new Date(0).toISOString();

interface CropOp {
  type: 'crop';
  id: string;
  /** In pixels of the picture. */
  rect: { x: number; y: number; width: number; height: number };
}

interface AnnotationOp {
  type: 'annotation';
  /** With the members of its kind, which only the editor reads. */
  annotation: { id: string; kind: string; [member: string]: unknown };
}

type AnnotationsOp = CropOp | AnnotationOp;

export interface AnnotationsSidecar {
  format: typeof ANNOTATIONS_FORMAT;
  version: typeof VERSION;
  /** ISO 8601. */
  createdAt: string;
  /** Size of the picture without annotations. */
  image: { width: number; height: number; scaleFactor?: number };
  original: { dataUrl: string };
  /** In the order in which they were applied. */
  ops: AnnotationsOp[];
}

const isWholeSize = (value: unknown): value is number => Number.isInteger(value) && (value as number) > 0;

function isValidAnnotationOp(value: unknown): value is AnnotationsOp {
  if (!isPlainObject(value)) return false;
  if (value.type === 'crop') {
    const { id, rect } = value;
    const sides = isPlainObject(rect) ? [rect.x, rect.y, rect.width, rect.height] : [null];
    return typeof id === 'string' && sides.every((side) => typeof side === 'number');
  }
  if (value.type !== 'annotation' || !isPlainObject(value.annotation)) return false;
  return typeof value.annotation.id === 'string' && typeof value.annotation.kind === 'string';
}

/** A clean record of what is known; null for anything that isn't a record of this format and version. */
export function readAnnotationsRecord(value: unknown): AnnotationsSidecar | null {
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
    ops: ops.filter(isValidAnnotationOp),
  };
}

export function parseAnnotationsSidecar(text: string): AnnotationsSidecar | null {
  try {
    return readAnnotationsRecord(JSON.parse(text));
  } catch {
    return null;
  }
}

/** Takes the record as the editor sent it: what a reader doesn't know is dropped when it is read. */
export function serializeAnnotations(record: object): string {
  return JSON.stringify(record);
}

export function annotationsPathFor(capturePath: string): string {
  return capturePath + ANNOTATIONS_SUFFIX;
}
