import type { OnShiftPerson } from '../../server/chatAdapters/records';

interface OnShiftFacts {
  people: readonly OnShiftPerson[];
  totalCount: number;
  truncated: boolean;
  meId: number;
  /** Maximum number of people in a group, including the user. */
  groupLimit: number;
  dmsAllowed: boolean;
  groupsAllowed: boolean;
  /** The room's number of members, if the list shows who is on shift in a room. Missing for search results. */
  roomMemberCount?: number | null;
}

export type OnShiftDecision =
  | { kind: 'none' }
  | { kind: 'dm'; userId: number; name: string }
  | { kind: 'group'; userIds: number[]; count: number }
  | { kind: 'too_many'; count: number };

const NONE: OnShiftDecision = { kind: 'none' };

/** Returns how the user can message everyone on shift: in a direct chat, in a group or not at all. */
export function onShiftDecision(facts: OnShiftFacts): OnShiftDecision {
  const { people, totalCount, truncated, meId, groupLimit, roomMemberCount = null } = facts;
  const others = people.filter(({ id }) => id !== meId);
  const isMeListed = others.length < people.length;
  const count = truncated ? Math.max(others.length, totalCount - Number(isMeListed)) : others.length;
  const [other] = others;
  if (count === 0) return NONE;
  if (count === 1) return other && facts.dmsAllowed ? { kind: 'dm', userId: other.id, name: other.name } : NONE;
  if (truncated || count + 1 > groupLimit) return { kind: 'too_many', count };
  // If everyone in the room is on shift, a group would have the same members as the room. The user can write in the
  // room instead.
  const isWholeRoom = roomMemberCount !== null && count >= roomMemberCount - 1;
  if (isWholeRoom || !facts.groupsAllowed) return NONE;
  return { kind: 'group', userIds: others.map(({ id }) => id), count };
}
