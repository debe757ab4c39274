/*
 * Reads the summary of a thread and the people who replied in it, with 0 for an invalid reply
 * count.
 */
import { photoUrlOrNull } from './photoUrl';
import type { Replier, ThreadSummary } from './records';
import { eachOf, flag, isPayload, millisOrNull, textOrEmpty, toWholeNumber } from './valueRules';

export function toReplier(value: unknown): Replier | null {
  // A person without an ID gives null, which `eachOf` leaves out of `repliers`. An ID of 0 is
  // kept.
  if (!isPayload(value) || value.id == null) return null;
  return {
    id: toWholeNumber(value.id),
    name: textOrEmpty(value.name),
    avatarUrl: photoUrlOrNull(value.avatar_url, value.avatar_updated_at),
  };
}

export function toThreadSummary(value: unknown): ThreadSummary | null {
  if (!isPayload(value)) return null;
  return {
    replyCount: toWholeNumber(value.reply_count),
    lastReplyAt: millisOrNull(value.last_reply_at),
    repliers: eachOf(value.repliers, toReplier),
    following: flag(value.following),
  };
}
