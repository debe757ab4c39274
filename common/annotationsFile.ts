import { isValidAnnotationOp } from './annotationMarks';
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

/** The record with its marks as they came; null for anything that isn't a record of this format and version. */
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

/** Null also for a record with a mark that can't be read: without it, the picture would show what it hides. */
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

/** When the marks of an annotations file were saved, also where not all of them can be read; null for no such file. */
export const marksTimeOf = (text: string): string | null => readRecord(parse(text))?.createdAt ?? null;

/** Whether it is only for a mark of it that an annotations file can't be read. */
export function hasUnreadableMarks(text: string): boolean {
  const value = parse(text);
  return isAnnotationsRecord(value) && readAnnotationsRecord(value) === null;
}

/** Takes the record as the editor sent it: what a reader doesn't know is dropped when it is read. */
export function serializeAnnotations(record: object): string {
  return JSON.stringify(record);
}

export function annotationsPathFor(capturePath: string): string {
  return capturePath + ANNOTATIONS_SUFFIX;
}
