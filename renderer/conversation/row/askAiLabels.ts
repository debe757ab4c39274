import type { ActionRequestStatus, AiAffordances } from '../../server/chatAdapters/records';

/** Text keys. The state is shown when the user can't decide on a proposed action. */
export const askAiActionStatusKeys: Record<ActionRequestStatus, string> = {
  pending: 'ask_ai_action_pending',
  confirmed: 'ask_ai_action_confirmed',
  cancelled: 'ask_ai_action_cancelled',
  expired: 'ask_ai_action_expired',
};

/** Text keys. Only messages that the AI wrote without being asked show their reason. */
export const askAiProvenanceKeys: Partial<Record<NonNullable<AiAffordances['provenance']>, string>> = {
  proactive: 'ask_ai_provenance_proactive',
  summary: 'ask_ai_provenance_summary',
};
