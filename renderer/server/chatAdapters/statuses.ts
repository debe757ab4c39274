/*
 * Converts status payloads into `OwnStatus` for the signed-in user and `PersonStatus` for others.
 * Both take emoji, text and expiry from `shownStatus`, but they treat do-not-disturb differently:
 * the own status can infer it from an end time, while another person's needs the flag. Unusable
 * input gives an empty own status, but null for another person.
 */
import type { OwnStatus, PersonStatus } from './records';
import { exactFlag, isPayload, millisOrNull, type Payload, toWholeNumber, trimmedText } from './valueRules';

/**
 * Returns the emoji and text of a user's status, and when the status expires. `expiresAt` is null when there is neither
 * an emoji nor a text.
 */
function shownStatus(payload: Payload) {
  const emoji = trimmedText(payload.emoji) || null;
  const text = trimmedText(payload.text) || null;
  return { emoji, text, expiresAt: emoji || text ? millisOrNull(payload.expires_at) : null };
}

export function toOwnStatus(value?: unknown): OwnStatus {
  const payload: Payload = isPayload(value) ? value : {};
  const shown = shownStatus(payload);
  // An end time switches do-not-disturb on if `dnd` itself is missing or null. An explicit `dnd:
  // false` wins over the time and also clears `dndUntil`.
  const dndUntil = millisOrNull(payload.dnd_until);
  const status: OwnStatus = {
    ...shown,
    dnd: payload.dnd === true || (payload.dnd == null && dndUntil !== null),
    dndUntil: payload.dnd === false ? null : dndUntil,
    outOfOffice: exactFlag(payload.out_of_office),
  };
  const updatedAt = millisOrNull(payload.updated_at);
  // A status with neither emoji nor text gets no `updatedAt` key, even if the payload has a time.
  if (updatedAt && (shown.emoji || shown.text)) status.updatedAt = updatedAt;
  return status;
}

export function toPersonStatus(value: unknown): PersonStatus | null {
  const userId = isPayload(value) ? toWholeNumber(value.user_id) : 0;
  // A user ID of 0 counts as missing, because a status that belongs to nobody can't be assigned.
  if (!isPayload(value) || !userId) return null;
  const dnd = exactFlag(value.dnd);
  // An end time without the flag is ignored. When the result is null, the spread below adds no
  // `dndUntil` key.
  const dndUntil = dnd ? millisOrNull(value.dnd_until) : null;
  return {
    userId,
    ...shownStatus(value),
    dnd,
    ...(dndUntil !== null && { dndUntil }),
    outOfOffice: exactFlag(value.out_of_office),
  };
}
