import type { Reaction } from '../../server/chatAdapters/records';

export const hasReacted = (reactions: readonly Reaction[], key: string, person: number): boolean =>
  reactions.some((reaction) => reaction.key === key && reaction.user_ids.includes(person));

interface Change {
  before: readonly Reaction[];
  after: readonly Reaction[];
}

/**
 * Takes back what a person's change did. When others have reacted meanwhile, theirs stay, and only this person is put
 * back to where they stood.
 */
export function undoReactionChange(now: readonly Reaction[], { before, after }: Change, person: number): Reaction[] {
  if (now === after) return [...before];
  const undone = now.map((reaction) => ({ ...reaction }));
  for (const key of new Set([...before, ...after].map((reaction) => reaction.key))) {
    const had = hasReacted(before, key, person);
    if (had === hasReacted(after, key, person)) continue;
    const reaction = undone.find((each) => each.key === key);
    const others = reaction?.user_ids.filter((id) => id !== person) ?? [];
    if (reaction) reaction.user_ids = had ? [...others, person] : others;
    else if (had) undone.push({ key, user_ids: [person] });
  }
  return undone.filter(({ user_ids }) => user_ids.length > 0);
}
