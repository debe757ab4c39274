import type { AskAiMessageRecord } from '../records/askAiRecords';

/**
 * Returns a key for a message that stays the same when the conversation is loaded again. A question has no ID, so its
 * key changes when older messages are added before it.
 */
export const readingKeyOf = ({ role, turnId }: AskAiMessageRecord, index: number): string =>
  `${role}:${turnId ?? index}`;
