interface Reaction {
  key: string;
  user_ids: number[];
}

interface AddedReaction {
  key: string;
  person: number;
  /** The place of the reaction among those of the message: where it stands, or where it goes when it is new. */
  index: number;
  /** A person's reaction takes the place of their earlier one. */
  isOnlyOne: boolean;
}

const withoutPerson = (reaction: Reaction, person: number): Reaction => ({
  ...reaction,
  user_ids: reaction.user_ids.filter((id) => Number(id) !== person),
});

/** Other reactions that lose their last person keep their place, which a reaction of the same kind takes again. */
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
