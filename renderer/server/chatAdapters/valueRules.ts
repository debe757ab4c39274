import { cutText } from '../../../common/cutText';
import { isPlainObject } from '../../../common/isRecord';
import { textOrEmpty } from '../../../common/textOrEmpty';
import { withoutDirectionMarks } from '../../../common/withoutDirectionMarks';
import { parseTime } from './parseTime';
import type { NotifyLevel, Restriction } from './records';

export { textOrEmpty };

/** An unchecked object from the server. */
export type Payload = Readonly<Record<string, unknown>>;

export const isPayload = (value: unknown): value is Payload => isPlainObject(value);

export const payloadOrEmpty = (value: unknown): Payload => (isPayload(value) ? value : {});

/**
 * Returns the field `name` if it contains an object, otherwise the value itself. Null when the value isn't an object.
 */
export function unwrap(value: unknown, name: string): Payload | null {
  if (!isPayload(value)) return null;
  const inner = value[name];
  return isPayload(inner) ? inner : value;
}

/** True for every truthy value, even for the string "false". */
export const flag = (value: unknown): boolean => Boolean(value);
export const exactFlag = (value: unknown): boolean => value === true;
export const openFlag = (value: unknown): boolean => value == null || Boolean(value);

/**
 * Converts a value to a whole number, or to 0 when it is invalid. Objects also give 0, because converting an object can
 * throw if the server has sent a field named `toString`.
 */
export function toWholeNumber(value: unknown): number {
  if (Number.isSafeInteger(value)) return value as number;
  const number =
    typeof value === 'string' || typeof value === 'number' ? Number.parseInt(String(value), 10) : Number.NaN;
  return Number.isNaN(number) ? 0 : number;
}

/** Like `toWholeNumber`, but null for 0 and for invalid values. */
export const wholeNumberOrNull = (value: unknown): number | null => toWholeNumber(value) || null;

/** Like `toWholeNumber`, but null when the value is missing. */
export const countOrNull = (value: unknown): number | null => (value == null ? null : toWholeNumber(value));

/** Returns the server's count, or `fallback` when it is missing or invalid. */
export function countOr(value: unknown, fallback: number): number {
  const given = numberOrNull(value) ?? -1;
  return given >= 0 ? Math.floor(given) : fallback;
}

export function toMillis(value: unknown): number {
  if (typeof value === 'number') return value;
  return typeof value === 'string' ? parseTime(value) || 0 : 0;
}

export const millisOrNull = (value: unknown): number | null => toMillis(value) || null;

export function timeOrNull(value: unknown): number | null {
  const time = typeof value === 'string' ? parseTime(value) : value;
  return Number.isFinite(time) ? (time as number) : null;
}

export function numberOrNull(value: unknown): number | null {
  if (value == null || value === '' || typeof value === 'object') return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}

export const filledTextOrNull = (value: unknown): string | null => (typeof value === 'string' && value ? value : null);
export const nonBlankOrNull = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() ? value : null;
export const trimmedText = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/** Returns the name of a file without invisible characters that change the direction of the text. */
export const fileNameOf = ({ filename, name }: Payload): string =>
  withoutDirectionMarks(textOrEmpty(filename) || textOrEmpty(name));

/**
 * Maximum length of a message's text. Longer texts come from programs and would slow down the chat, so the rest is cut.
 */
const MOST_BODY_CHARS = 40_000;

/** Returns the text of a message, cut if it is too long. */
export function messageBody(value: unknown): string {
  const text = textOrEmpty(value);
  return text.length > MOST_BODY_CHARS ? `${cutText(text, MOST_BODY_CHARS)}…` : text;
}

/** Returns a time or date exactly as the server sent it. Null when it is empty. */
export const stampOrNull = (value: unknown): string | number | null =>
  (typeof value === 'string' || typeof value === 'number') && value ? value : null;

export function oneOf<const Value extends string>(values: readonly Value[], value: unknown): Value | null {
  return values.includes(value as Value) ? (value as Value) : null;
}

/**
 * Converts each element of a list and leaves out those for which `toRow` returns null. Empty when the value isn't a
 * list.
 */
export function eachOf<Row>(list: unknown, toRow: (element: unknown, index: number) => Row | null): Row[] {
  const rows: Row[] = [];
  if (!Array.isArray(list)) return rows;
  for (let index = 0; index < list.length; index += 1) {
    const row = toRow(list[index], index);
    if (row !== null) rows.push(row);
  }
  return rows;
}

export function toNotifyLevel(value: unknown): NotifyLevel | null {
  return value === 'all' || value === 'mentions' || value === 'none' ? value : null;
}

export function toRestriction(value: unknown): Restriction | null {
  if (!isPayload(value)) return null;
  const message = trimmedText(value.message);
  return message ? { code: textOrEmpty(value.code), message } : null;
}
