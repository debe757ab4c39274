import type { Reaction } from './records';
import { isPayload, textOrEmpty, toWholeNumber } from './valueRules';

const toIds = (ids: readonly unknown[]): number[] => ids.map((id) => toWholeNumber(id));

/** Reads the reaction of one user, or an emoji with all users who reacted with it. */
export function toReaction(item: unknown): Reaction | null {
  if (!isPayload(item)) return null;
  const entry = isPayload(item.reaction) ? item.reaction : item;
  const key = textOrEmpty(entry.emoji) || textOrEmpty(entry.key);
  if (Array.isArray(entry.user_ids)) return { key, user_ids: toIds(entry.user_ids) };
  return key ? { key, user_ids: entry.user_id == null ? [] : [toWholeNumber(entry.user_id)] } : null;
}

/** Returns one reaction for each emoji, with each user only once. Keeps the order. */
export function mergeReactions(list: unknown): Reaction[] {
  const merged: Reaction[] = [];
  if (!Array.isArray(list)) return merged;
  for (const item of list) {
    const reaction = toReaction(item);
    if (!reaction?.key) continue;
    const known = merged.find(({ key }) => key === reaction.key);
    if (!known) {
      merged.push(reaction);
      continue;
    }
    for (const id of reaction.user_ids) if (!known.user_ids.includes(id)) known.user_ids.push(id);
  }
  return merged;
}
