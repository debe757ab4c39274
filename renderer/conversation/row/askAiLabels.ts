import type { ActionRequestStatus, AiAffordances } from '../../server/chatAdapters/records';

/** Beside the buttons of a proposal that can't be decided any more. */
export const askAiActionStatusKeys: Record<ActionRequestStatus, string> = {
  pending: 'ask_ai_action_pending',
  confirmed: 'ask_ai_action_confirmed',
  cancelled: 'ask_ai_action_cancelled',
  expired: 'ask_ai_action_expired',
};

/** Only messages that nobody asked for say where they come from. */
export const askAiProvenanceKeys: Partial<Record<NonNullable<AiAffordances['provenance']>, string>> = {
  proactive: 'ask_ai_provenance_proactive',
  summary: 'ask_ai_provenance_summary',
};
