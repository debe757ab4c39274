import type { AskAiMessageRecord } from '../records/askAiRecords';

/** Names a turn for the reading position, also after the conversation was read anew. */
export const readingKeyOf = ({ role, turnId }: AskAiMessageRecord, index: number): string =>
  `${role}:${turnId ?? index}`;
