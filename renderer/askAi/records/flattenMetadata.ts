import { isPayload, type Payload } from '../../server/chatAdapters/valueRules';

/** The facts of an answer, which the server tells at the top, inside `metadata`, or on both levels. */
export function flattenMetadata(value: unknown): Payload {
  if (!isPayload(value)) return {};
  return isPayload(value.metadata) ? { ...value, ...value.metadata } : value;
}
