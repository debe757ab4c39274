export const ALL_REACTIONS = '__all__';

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

/**
 * Returns one row for each person who has reacted. The user comes first. All other people follow in the order of the
 * reactions.
 */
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
