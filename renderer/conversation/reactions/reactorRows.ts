export const ALL_REACTIONS = '__all__';

/** A reaction that somebody gave, as the list of reactors shows it. */
export interface GivenReaction {
  key: string;
  label: string;
  iconUrl: string | null;
  userIds: readonly number[];
}

export interface ReactorRow {
  id: number;
  reactions: GivenReaction[];
  isYou: boolean;
}

/** One row a person, in the order in which they first appear; the reader stands first. */
export function reactorRows(
  reactions: readonly GivenReaction[],
  tab: string,
  currentUserId: string | number | null,
): ReactorRow[] {
  const rows = new Map<string, ReactorRow>();
  for (const reaction of reactions) {
    if (tab !== ALL_REACTIONS && reaction.key !== tab) continue;
    for (const id of reaction.userIds) {
      const row = rows.get(String(id)) ?? { id, reactions: [], isYou: String(id) === String(currentUserId) };
      row.reactions.push(reaction);
      rows.set(String(id), row);
    }
  }
  return [...rows.values()].toSorted((a, b) => Number(b.isYou) - Number(a.isYou));
}
