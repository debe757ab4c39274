import { cutText } from '../../../common/cutText';
import { isPlainObject } from '../../../common/isRecord';
import { textOrEmpty } from '../../../common/textOrEmpty';
import { withoutDirectionMarks } from '../../../common/withoutDirectionMarks';
import { parseTime } from './parseTime';
import type { NotifyLevel, Restriction } from './records';

export { textOrEmpty };

/** What the server sent, before anything about it is known. */
export type Payload = Readonly<Record<string, unknown>>;

export const isPayload = (value: unknown): value is Payload => isPlainObject(value);

/** No members, where the value isn't one. */
export const payloadOrEmpty = (value: unknown): Payload => (isPayload(value) ? value : {});

/** The payload under a name, or the value itself when it comes bare; null when there is none. */
export function unwrap(value: unknown, name: string): Payload | null {
  if (!isPayload(value)) return null;
  const inner = value[name];
  return isPayload(inner) ? inner : value;
}

/** The text "false" is set too. */
export const flag = (value: unknown): boolean => Boolean(value);
export const exactFlag = (value: unknown): boolean => value === true;
export const openFlag = (value: unknown): boolean => value == null || Boolean(value);

/** Objects are never turned into text or numbers: their own members could make that fail. */
export function toWholeNumber(value: unknown): number {
  if (Number.isSafeInteger(value)) return value as number;
  const number =
    typeof value === 'string' || typeof value === 'number' ? Number.parseInt(String(value), 10) : Number.NaN;
  return Number.isNaN(number) ? 0 : number;
}

/** A whole number in which 0 stands for none. */
export const wholeNumberOrNull = (value: unknown): number | null => toWholeNumber(value) || null;

/** A count that the server may leave out. */
export const countOrNull = (value: unknown): number | null => (value == null ? null : toWholeNumber(value));

/** A count as the server has it, or the caller's own where that is none. */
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

/** The name of a file that somebody has sent, under the first of the names that the server uses. */
export const fileNameOf = ({ filename, name }: Payload): string =>
  withoutDirectionMarks(textOrEmpty(filename) || textOrEmpty(name));

/** People write a tenth of it; what a program posts beyond that would only hold up everybody who opens the chat. */
const MOST_BODY_CHARS = 40_000;

/** The text of a message as the page works with it. */
export function messageBody(value: unknown): string {
  const text = textOrEmpty(value);
  return text.length > MOST_BODY_CHARS ? `${cutText(text, MOST_BODY_CHARS)}…` : text;
}

/** A time or date that stays as the server sent it. */
export const stampOrNull = (value: unknown): string | number | null =>
  (typeof value === 'string' || typeof value === 'number') && value ? value : null;

export function oneOf<const Value extends string>(values: readonly Value[], value: unknown): Value | null {
  return values.includes(value as Value) ? (value as Value) : null;
}

/** Each element through an adapter, without those that it refuses; empty for anything but a list. */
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
