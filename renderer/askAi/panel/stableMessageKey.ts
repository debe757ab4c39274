import type { AskAiMessageRecord } from '../records/askAiRecords';

/**
 * Returns a key for a message that stays the same when the conversation is loaded again. Questions are an exception:
 * they have no ID, so their keys change when older messages are added before them.
 */
export const stableMessageKey = ({ role, turnId }: AskAiMessageRecord, index: number): string =>
  `${role}:${turnId ?? index}`;
