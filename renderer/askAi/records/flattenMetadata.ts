import { isPayload, type Payload } from '../../server/chatAdapters/valueRules';

/**
 * Returns all data of an answer in one object. The server sends this data in the answer itself, in its `metadata`, or
 * in both.
 */
export function flattenMetadata(value: unknown): Payload {
  if (!isPayload(value)) return {};
  return isPayload(value.metadata) ? { ...value, ...value.metadata } : value;
}
