/*
 * Computes the new list of reactions when a person adds or removes one. Both functions leave the
 * given array and its entries unchanged and return new arrays, and they compare people by numeric
 * ID.
 */
import type { Reaction } from '../../server/chatAdapters/records';
import type { AddedReaction, ReactionOf } from './messagePanelActionTypes';

const withoutPerson = (reaction: Reaction, person: number): Reaction => ({
  ...reaction,
  user_ids: reaction.user_ids.filter((id) => Number(id) !== person),
});

/** Other reactions that lose their last person keep their place, which a reaction of the same kind takes again. */
export function withReaction(
  reactions: readonly Reaction[],
  { reaction: key, userId, index, hasReaction, reactionLimitPerUser }: Omit<AddedReaction, 'messageId'>,
): Reaction[] {
  const person = Number(userId);
  // When `hasReaction` is set, the entry at `index` is replaced, otherwise the new one is inserted
  // there: index 1 of [a, b] then gives [a, new, b].
  const known = hasReaction ? reactions[index] : undefined;
  const added = { key, user_ids: [...new Set([...(known?.user_ids ?? []), person])] };
  const changed = reactions.toSpliced(index, known ? 1 : 0, added);
  if (!reactionLimitPerUser) return changed;
  return changed.map((reaction) => (reaction.key === key ? reaction : withoutPerson(reaction, person)));
}

export function withoutReaction(
  reactions: readonly Reaction[],
  { reaction: key, userId }: Omit<ReactionOf, 'messageId'>,
): Reaction[] {
  // The filter also drops entries that `withReaction` had left without people.
  return reactions
    .map((reaction) => (reaction.key === key ? withoutPerson(reaction, Number(userId)) : reaction))
    .filter(({ user_ids }) => user_ids.length > 0);
}
