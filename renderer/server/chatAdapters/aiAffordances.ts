/*
 * Reads the AI details attached to a message: where it came from, an action that waits for
 * confirmation, and the sources it cites. Each part is checked on its own, so an invalid one is
 * left out without affecting the others.
 */
import type { ActionRequest, AiAffordances, Citation } from './records';
import { eachOf, filledTextOrNull, isPayload, oneOf, textOrEmpty } from './valueRules';

const PROVENANCES = ['mention', 'trigger', 'proactive', 'summary'] as const;
const KINDS = ['create_task', 'schedule_huddle', 'create_ticket', 'generic'] as const;
const STATUSES = ['pending', 'confirmed', 'cancelled', 'expired'] as const;

/**
 * Accepts numbers and numeric text and cuts off fractions: "12" gives 12 and 7.9 gives 7. Other
 * values give null, because `Number.isFinite` doesn't convert its argument.
 */
function toId(value: unknown): number | null {
  const id = typeof value === 'string' ? Number.parseInt(value, 10) : value;
  return Number.isFinite(id) ? Math.trunc(id as number) : null;
}

export function toActionRequest(value: unknown): ActionRequest | undefined {
  if (!isPayload(value)) return undefined;
  const id = filledTextOrNull(value.id);
  const status = oneOf(STATUSES, value.status);
  if (!id || !status) return undefined;
  // An unknown kind falls back to 'generic', but an unknown status has already discarded the
  // request above.
  return {
    id,
    kind: oneOf(KINDS, value.kind) ?? 'generic',
    summary: textOrEmpty(value.summary),
    invokerUserId: toId(value.invoker_user_id),
    permittedConfirmerIds: eachOf(value.permitted_confirmer_ids, toId),
    status,
    resolvedByUserId: toId(value.resolved_by_user_id),
    expiresAt: filledTextOrNull(value.expires_at),
  };
}

function toCitation(value: unknown): Citation | null {
  if (!isPayload(value)) return null;
  const roomId = toId(value.room_id);
  const messageId = toId(value.message_id);
  const text = textOrEmpty(value.text);
  if (roomId === null || messageId === null || !text) return null;
  const threadRootId = toId(value.thread_root_id);
  // The key is left out, not set to null, when the citation has no thread.
  return threadRootId === null ? { roomId, messageId, text } : { roomId, messageId, text, threadRootId };
}

export function toCitations(list: unknown): Citation[] | undefined {
  const citations = eachOf(list, toCitation);
  return citations.length > 0 ? citations : undefined;
}

/** Reads the AI details of a message, such as its sources. Undefined when none of them is valid. */
export function toAiAffordances(value: unknown): AiAffordances | undefined {
  if (!isPayload(value)) return undefined;
  const provenance = oneOf(PROVENANCES, value.provenance);
  const actionRequest = toActionRequest(value.action_request);
  const citations = toCitations(value.citations);
  if (!provenance && !actionRequest && !citations) return undefined;
  // Spreading null or undefined adds nothing, so the result has keys only for the valid parts.
  return {
    ...(provenance && { provenance }),
    ...(actionRequest && { actionRequest }),
    ...(citations && { citations }),
  };
}
