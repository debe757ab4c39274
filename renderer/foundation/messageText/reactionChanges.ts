interface Reaction {
  key: string;
  user_ids: number[];
}

interface AddedReaction {
  key: string;
  person: number;
  /** The index of the reaction in the message's list. For a new reaction, the index at which it is inserted. */
  index: number;
  /** True when a user can have only one reaction to a message, so that a new reaction replaces the old one. */
  isOnlyOne: boolean;
}

const withoutPerson = (reaction: Reaction, person: number): Reaction => ({
  ...reaction,
  user_ids: reaction.user_ids.filter((id) => Number(id) !== person),
});

/**
 * Adds a user's reaction. If it replaces the user's old reaction, the old one stays in the list even without users, so
 * that it keeps its position.
 */
export function withReaction(reactions: readonly Reaction[], added: AddedReaction): Reaction[] {
  const { key, person, index, isOnlyOne } = added;
  const known = reactions[index]?.key === key ? reactions[index] : undefined;
  const joined = { key, user_ids: [...new Set([...(known?.user_ids ?? []), person])] };
  const changed = reactions.toSpliced(index, known ? 1 : 0, joined);
  if (!isOnlyOne) return changed;
  return changed.map((reaction) => (reaction.key === key ? reaction : withoutPerson(reaction, person)));
}

export const withoutReaction = (reactions: readonly Reaction[], key: string, person: number): Reaction[] =>
  reactions
    .map((reaction) => (reaction.key === key ? withoutPerson(reaction, person) : reaction))
    .filter(({ user_ids }) => user_ids.length > 0);
