import type { AnnotationKind, AnnotationOp } from './annotation';

type Check = (value: unknown) => boolean;

const isNumber: Check = (value) => typeof value === 'number' && Number.isFinite(value);
const isText: Check = (value) => typeof value === 'string';
const isPoint: Check = (value) => hasFields(value, { x: isNumber, y: isNumber });
const oneOf =
  (...values: string[]): Check =>
  (value) =>
    values.includes(value as string);
const optional =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value);

function hasFields(value: unknown, fields: Record<string, Check>): boolean {
  if (typeof value !== 'object' || value === null) return false;
  const record = value as Record<string, unknown>;
  return Object.entries(fields).every(([name, check]) => check(record[name]));
}

const stroked = { color: isText, strokeWidth: isNumber };
const box = { x: isNumber, y: isNumber, width: isNumber, height: isNumber };
const filled = { fillColor: optional(isText), fillOpacity: optional(isNumber), rotation: optional(isNumber) };
const line = { from: isPoint, to: isPoint, ...stroked };
const shape = { ...box, ...stroked, ...filled };

const fieldsOfKind: Record<AnnotationKind, Record<string, Check>> = {
  line,
  arrow: line,
  doubleArrow: line,
  rect: shape,
  circle: shape,
  freehand: { points: (value) => Array.isArray(value) && value.length > 1 && value.every(isPoint), ...stroked },
  blur: box,
  erase: { ...box, color: isText },
  highlight: { ...box, color: isText },
  magnifier: {
    ...box,
    shape: oneOf('circle', 'rect'),
    zoom: isNumber,
    borderColor: isText,
    borderWidth: isNumber,
    rotation: optional(isNumber),
  },
  text: {
    ...box,
    ...filled,
    text: isText,
    color: isText,
    fontSize: isNumber,
    fontStyle: optional(oneOf('bold', 'italic', 'boldItalic', 'normal')),
    fontFamily: optional(isText),
    borderColor: optional(isText),
    borderWidth: optional(isNumber),
  },
  step: { x: isNumber, y: isNumber, number: isNumber, radius: isNumber, color: isText, fontColor: optional(isText) },
};

function isWhole(op: unknown): op is AnnotationOp {
  if (hasFields(op, { type: oneOf('crop'), id: isText })) return hasFields((op as { rect?: unknown }).rect, box);
  if (!hasFields(op, { type: oneOf('annotation') })) return false;
  const { annotation } = op as { annotation?: unknown };
  if (!hasFields(annotation, { id: isText, kind: (kind) => Object.hasOwn(fieldsOfKind, kind as string) })) return false;
  return hasFields(annotation, fieldsOfKind[(annotation as { kind: AnnotationKind }).kind]);
}

/** What was drawn on a picture that is opened again. A damaged annotation would keep all others from being drawn. */
export const readAnnotationOps = (ops: readonly unknown[] | undefined): AnnotationOp[] => (ops ?? []).filter(isWhole);
