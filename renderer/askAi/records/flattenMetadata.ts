import { isPayload, type Payload } from '../../server/chatAdapters/valueRules';

/** The server sends the data of an answer directly, inside `metadata` or in both. Returns all of it in one object. */
export function flattenMetadata(value: unknown): Payload {
  if (!isPayload(value)) return {};
  return isPayload(value.metadata) ? { ...value, ...value.metadata } : value;
}
