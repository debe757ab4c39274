import type { Reaction } from './records';
import { isPayload, textOrEmpty, toWholeNumber } from './valueRules';

const toIds = (ids: readonly unknown[]): number[] => ids.map((id) => toWholeNumber(id));

/** A row of one person, or of one emoji with all its people. */
export function toReaction(item: unknown): Reaction | null {
  if (!isPayload(item)) return null;
  const entry = isPayload(item.reaction) ? item.reaction : item;
  const key = textOrEmpty(entry.emoji) || textOrEmpty(entry.key);
  if (Array.isArray(entry.user_ids)) return { key, user_ids: toIds(entry.user_ids) };
  return key ? { key, user_ids: entry.user_id == null ? [] : [toWholeNumber(entry.user_id)] } : null;
}

/** One reaction an emoji, each person once, in the order in which they came. */
export function mergeReactions(list: unknown): Reaction[] {
  if (!Array.isArray(list) || list.length === 0) return [];
  const peopleByKey = new Map<string, Set<number>>();
  for (const item of list) {
    const reaction = toReaction(item);
    if (!reaction?.key) continue;
    const people = peopleByKey.get(reaction.key);
    if (people) for (const id of reaction.user_ids) people.add(id);
    else peopleByKey.set(reaction.key, new Set(reaction.user_ids));
  }
  return Array.from(peopleByKey, ([key, people]) => ({ key, user_ids: [...people] }));
}
