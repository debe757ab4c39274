/*
 * Checks at run time whether unknown data has the form of a drawable annotation or crop. Small
 * checks for single values are combined into tables of fields, one table for each kind of
 * annotation, and the data is compared with the table of its kind. A new kind is rejected until it
 * has a table here.
 */
import { isPlainObject } from './isRecord';

type Check = (value: unknown) => boolean;
type Fields = Record<string, Check>;

/**
 * NaN and Infinity also have the type "number", but they are no usable coordinates.
 */
const isNumber: Check = (value) => typeof value === 'number' && Number.isFinite(value);
const isText: Check = (value) => typeof value === 'string';
/**
 * hasFields is defined further down. That works because the check runs only when it is called,
 * after the module has loaded.
 */
const isPoint: Check = (value) => hasFields(value, { x: isNumber, y: isNumber });
const oneOf =
  (...values: string[]): Check =>
  (value) =>
    values.includes(value as string);
const optional =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value);

/**
 * A missing field is passed to its check as undefined, which only optional checks accept. Fields
 * that the table doesn't name are ignored.
 */
const hasFields = (value: unknown, fields: Fields): boolean =>
  isPlainObject(value) && Object.entries(fields).every(([name, check]) => check(value[name]));

const stroked = { color: isText, strokeWidth: isNumber };
const box = { x: isNumber, y: isNumber, width: isNumber, height: isNumber };
const filled = { fillColor: optional(isText), fillOpacity: optional(isNumber), rotation: optional(isNumber) };
const line = { from: isPoint, to: isPoint, ...stroked };
const shape = { ...box, ...stroked, ...filled };

const fieldsOfKind: Record<string, Fields> = {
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

/**
 * True when the editor can draw this annotation or crop. Otherwise, the original image must not be shown, because the
 * annotation may hide something private.
 */
export function isValidAnnotationOp(op: unknown): boolean {
  if (!isPlainObject(op)) return false;
  // A crop has its id on the operation itself, whereas an annotation carries its own.
  if (op.type === 'crop') return isText(op.id) && hasFields(op.rect, box);
  const { type, annotation } = op;
  if (type !== 'annotation' || !isPlainObject(annotation) || !isText(annotation.id)) return false;
  const kind = String(annotation.kind);
  // Looks at own properties only, so a kind such as "constructor" is rejected instead of finding
  // an inherited function.
  return Object.hasOwn(fieldsOfKind, kind) && hasFields(annotation, fieldsOfKind[kind] as Fields);
}
