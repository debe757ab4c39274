/*
 * Finds out who is on shift, at which locations, and which room belongs to a location. Having a
 * shift record is what counts, not the time of day. Locations are collected from the shifts, and a
 * room is linked to a location by nothing but its name, so renaming the room breaks the link.
 */
import { HOUR_MS } from '../../common/durations';
import type { ShiftSeed } from '../CompanySeed';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Person, Room } from '../company/records';

type Worker = Person & { shift: ShiftSeed };

/**
 * The type predicate lets `filter` return workers, whose `shift` can then be read without a null
 * check.
 */
const isOnShift = (person: Person): person is Worker => person.shift !== null;

export const everybodyOnShift = perCompany((company): Worker[] => [...company.people.values()].filter(isOnShift));

/**
 * A direct room gives an empty list, even if both people are on shift.
 */
export const membersOnShift = (room: Room): Worker[] =>
  room.kind === 'direct' ? [] : [...room.members.values()].map(({ person }) => person).filter(isOnShift);

/**
 * Ids follow the order in which locations first appear: shifts in Depot, Store and Depot give
 * Depot 1 and Store 2.
 */
export const locationsOf = perCompany((company) =>
  [...new Set(everybodyOnShift(company).map(({ shift }) => shift.location))].map((name, index) => ({
    id: index + 1,
    name,
  })),
);

const channelNameOf = (location: string) => location.toLowerCase().replace(/\s+/g, '-');

/** Returns the channel that is named after the location: "denver-store" for "Denver store". */
export const roomOfLocation = (company: Company, location: string): Room | undefined =>
  [...company.rooms.values()].find(({ name }) => name === channelNameOf(location));

/**
 * A room without a name has null here, which equals no channel name.
 */
export const isLocationRoom = (company: Company, { name }: Room): boolean =>
  locationsOf(company).some((location) => channelNameOf(location.name) === name);

/** Describes a person's shift. For simplicity, every shift began about three hours ago. */
export function onShiftPayload(company: Company, person: Worker) {
  const { shift } = person;
  const avatar = avatarOf(company, person);
  // Rounds down to the full hour in UTC before going back. At 14:40 the shift began at 11:00, and
  // for a person with a role it ends at 19:00.
  const startedAt = Math.floor(company.now() / HOUR_MS) * HOUR_MS - 3 * HOUR_MS;
  return {
    id: person.id,
    name: person.name,
    avatar_url: avatar.url,
    avatar_updated_at: avatar.updatedAt,
    location: locationsOf(company).find(({ name }) => name === shift.location),
    role: shift.role ?? null,
    shift_starts_at: isoTime(startedAt),
    shift_ends_at: shift.role ? isoTime(startedAt + 8 * HOUR_MS) : null,
    shift_time_zone: person.timeZone,
  };
}
