import type { ActionRequestStatus, AiAffordances } from '../../server/chatAdapters/records';

/** Text keys for the state of an action that the AI has proposed. Shown to users who can't decide on it. */
export const askAiActionStatusKeys: Record<ActionRequestStatus, string> = {
  pending: 'ask_ai_action_pending',
  confirmed: 'ask_ai_action_confirmed',
  cancelled: 'ask_ai_action_cancelled',
  expired: 'ask_ai_action_expired',
};

/** Text keys for the labels of suggestions and summaries that the AI has written. */
export const askAiProvenanceKeys: Partial<Record<NonNullable<AiAffordances['provenance']>, string>> = {
  proactive: 'ask_ai_provenance_proactive',
  summary: 'ask_ai_provenance_summary',
};
