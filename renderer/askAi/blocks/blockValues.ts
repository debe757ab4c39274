import { isPayload, type Payload } from '../../server/chatAdapters/valueRules';

/** The functions in this file read unchecked values of an answer. A value of an unexpected type counts as missing. */
export function asText(value: unknown): string {
  if (typeof value === 'string') return value;
  return typeof value === 'number' ? String(value) : '';
}

export const asList = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

export const asObjects = (value: unknown): Payload[] =>
  asList(value).filter((entry): entry is Payload => isPayload(entry) && !Array.isArray(entry));
