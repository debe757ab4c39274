/*
 * Builds a complete person record field by field, so anything else on the given object is left
 * behind. Where `||` is used, an empty string becomes null too, as for `email`; `??` replaces only
 * null and undefined, so a given `hasDefaultImage` of false is kept.
 */
import { isDefaultPhoto } from '../foundation/utils/isDefaultPhoto';
import type { Person } from '../server/chatAdapters/records';

/**
 * Creates a colleague's record with default values for missing fields. Drops the fields that only members of a room
 * have.
 */
export function toPersonRecord(person: Partial<Person> & Pick<Person, 'id' | 'name'>): Person {
  // `isDnd` is derived from `onlineState`, so a passed `isDnd` has no effect.
  const { id, name, onlineState = null } = person;
  return {
    id,
    name,
    email: person.email || null,
    photo: person.photo || null,
    imageUrl: person.imageUrl || null,
    hasDefaultImage: person.hasDefaultImage ?? isDefaultPhoto(person.photo),
    onlineState,
    presenceId: person.presenceId ?? 0,
    isDnd: onlineState === '0_ONLINE_BUSY',
    statusMsg: person.statusMsg ?? '',
    customStatusData: person.customStatusData ?? null,
    type: person.type ?? null,
    mention: person.mention || null,
    lastActiveAt: person.lastActiveAt || null,
    lastInteractedAt: person.lastInteractedAt || null,
    level: person.level ?? 0,
    points: person.points ?? 0,
    pointsToNextLevel: person.pointsToNextLevel ?? 0,
    levelImg: person.levelImg ?? '',
    iconProps: person.iconProps ?? null,
    lookaheadValue: person.lookaheadValue ?? '',
  };
}
